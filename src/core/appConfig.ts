const settings = import.meta.env as Record<string, string | undefined>

export const appConfig = {
  name: 'TIV',
  version: '6.2.9',
  versionCode: 2134,

  entryPage: 'views/testindex/index',
  signInPage: 'views/login/login',

  tabBar: {
    tabs: [
      { path: 'views/testindex/index', text: '首页', icon: 'static/tab/index_s.png', selectedIcon: 'static/tab/index.png' },
      { path: 'views/home/index', text: '应用', icon: 'static/tab/use_s.png', selectedIcon: 'static/tab/use.png' },
      {
        path: 'views/agencyCenter/index',
        text: '待办',
        icon: 'static/tab/agencyCenter_s.png',
        selectedIcon: 'static/tab/agencyCenter.png',
      },
      { path: 'views/my/my', text: '我的', icon: 'static/tab/my_s.png', selectedIcon: 'static/tab/my.png' },
    ],
    /** Stands raised in the middle of the bar; the start-up code gives it its action. */
    middleButton: { icon: 'static/tab/ai.png', label: 'AI机器人' },
  },

  /** Milliseconds. */
  timeouts: {
    request: 15_000,
    upload: 20_000,
    download: 60_000,
    socket: 60_000,
  },

  /** Finds the address of a position; without a setting the sample organisation's. */
  placeService: {
    address: settings.VITE_PLACE_SERVICE || '/place',
    key: settings.VITE_PLACE_SERVICE_KEY || '',
  },

  /** Draws the pictures of QR codes and barcodes; without a setting the sample organisation does. */
  codeService: settings.VITE_CODE_SERVICE || '',

  chatService: settings.VITE_CHAT_SERVICE || '',

  /** Sent in place of a password when the last token proves who asks. */
  passwordFiller: '00000',

  /** Milliseconds between the arrival of a server's reply and its delivery to the caller; tests and measurements set none. */
  replyDelay: Number(settings.VITE_REPLY_DELAY ?? 200),
} as const
