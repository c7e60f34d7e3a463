/*
 * Builds the table of pages the client can open, each row pairing a path with a title and the
 * features that set it apart. Rows are made by page, or by tabPage, which puts the features of a
 * tab under the row's own and hands the result on to page. What several rows have in common, or
 * what would clutter a row, is a constant above the table. The whole array is built once, when the
 * module loads, so those constants have to be declared before it.
 */
import type { RouteEntry, SubWindow } from '@/platform/index.ts'

/**
 * Path and title are left out because the helpers take them as arguments of their own; a features
 * literal that names either fails to compile. An optional field added to RouteEntry can be used in
 * rows at once, whereas a new required one would break the empty default of features.
 */
type Features = Omit<RouteEntry, 'path' | 'title'>

/**
 * A page without a title gets an empty string, not undefined: page('views/home/scanLogin') yields
 * { path: 'views/home/scanLogin', title: '' }. The spread copies one level only, so a nested value
 * such as subWindows stays the same object that the row passed in.
 */
const page = (path: string, title = '', features: Features = {}): RouteEntry => ({ path, title, ...features })

/**
 * The row's features are spread last and win over the two defaults, so a tab could still pass
 * ownHeader: false. The first row of the table, with { fixed: true }, ends up with tab, ownHeader
 * and fixed all true. Unlike in page, the title is required here.
 */
const tabPage = (path: string, title: string, features: Features = {}) =>
  page(path, title, { tab: true, ownHeader: true, ...features })

/**
 * The values are CSS variables, so the browser resolves them where they are applied and the bar
 * follows the theme in force; code that expects a literal colour cannot read them.
 */
const accentBar = { barColor: 'var(--accent)', textColor: 'var(--on-accent)' }

/**
 * The path of this window has no row of its own in the table; it is reached through the subWindows
 * of the outPunchCrd row, so moving that page means changing the path here.
 */
const outdoorPunch: SubWindow = {
  id: 'outpunch',
  path: 'views/attendance/subNVues/index',
  height: 240,
  bottom: 24,
  radius: 30,
}

/**
 * Paths are unique, but titles are not: three rows are called 流水, so a title cannot identify a
 * page. An empty title is allowed with or without ownHeader. The rows under views/share/applets/
 * are tied to visit.ts, which accepts a token from an address only if its path starts with that
 * folder; move them together. The readonly type stops rows from being added or replaced at compile
 * time, but freezes nothing at run time.
 */
export const routes: readonly RouteEntry[] = [
  tabPage('views/testindex/index', '首页', { fixed: true }),
  page('views/testindex/module_list', '自定义组件', { ownHeader: true }),
  page('views/testindex/module_config', '新增组件', { ownHeader: true }),
  page('views/testindex/rank-more', '数据排名'),
  page('views/testindex/SignInInfo', '签到信息'),

  page('views/home/home', '应用', { ownHeader: true }),
  page('views/home/addWater', '记一笔'),
  page('views/home/today', '流水', { ...accentBar, fixed: true }),
  page('views/home/water', '流水', accentBar),
  page('views/home/week_today', '流水', accentBar),
  page('views/home/account', '账户', accentBar),
  page('views/home/accountDetail'),
  page('views/home/preview', '意见', { ownHeader: true }),
  tabPage('views/home/index', '应用', { fixed: true }),
  page('views/home/scanLogin'),

  tabPage('views/agencyCenter/index', '代办中心'),

  tabPage('views/my/my', '我的'),
  page('views/my/setup', '设置'),
  page('views/my/demos', '设置'),
  page('views/my/modify_password', '修改密码'),
  page('views/my/statistics', '统计分析'),
  page('views/my/about', '关于'),
  page('views/my/replace-version', '切换系统'),
  page('views/my/theme', '切换主题'),
  page('views/my/information', '个人信息', { buttons: [{ text: '编辑' }] }),
  page('views/my/persion_edit', '编辑个人信息', { buttons: [{ text: '保存' }] }),
  page('views/my/call-test', '通话测试'),
  page('views/my/dynamicVerificationCode', '动态验证码'),

  page('views/login/login'),
  page('views/login/retrieve', '找回密码'),
  page('views/login/reset', '重置密码'),
  page('views/login/reset_pass', '重置密码'),

  page('views/register/index', '', { ownHeader: true }),

  page('views/news/news', '消息列表'),
  page('views/news/index', '消息列表', { ownHeader: true }),
  page('views/news/news_detail', '消息', { fixed: true }),
  page('views/news/news_approval_details', '待办', { fixed: true }),

  page('views/ai/index', 'AI机器人'),
  page('views/AI_/index', 'AI录单'),

  page('views/universal/detail/universal-assignment-share', '记录分配'),
  page('views/universal/detail/entrance-code', '入场码'),
  page('views/universal/detail/entrance-code-h5', '入场码'),
  page('views/universal/detail/share-copywriting', '邀约', { ownHeader: true }),
  page('views/universal/detail/universal-detail', '', { ownHeader: true }),
  page('views/universal/home/universal-home', '', { ownHeader: true, fixed: true }),
  page('views/universal/detail/universal-control', '', { fixed: true }),
  page('views/universal/process/universal-process'),
  page('views/universal/detail/universal-audit', '审批'),
  page('views/universal/detail/_detail/universal-audit-detail', '审批详情'),
  page('views/universal/detail/_detail/universal-at', '选择@对象', { fixed: true }),
  page('views/universal/detail/sign-in-code', '签到二维码'),
  page('views/universal/detail/_detail/entity-delets', '删除相关联项'),

  page('views/SelectedSet/index', '', { fixed: true }),
  page('views/scan/index', '继续扫一扫'),
  page('views/error/permission'),

  page('views/customer/customer-detail', '客户详情', { ownHeader: true }),
  page('views/customer/customer-control', '', { fixed: true }),
  page('views/customer/process/universal-process'),
  page('views/customer/business', '工商信息列表'),
  page('views/customer/business-content', '工商信息详情'),

  page('views/index/map', '附近客户', { buttons: [{ text: '列表' }] }),
  page('views/index/_detail/map_user_list', '附近客户', { pullDownRefresh: true }),

  page('views/product/detail/product-detail', '产品详情', { ownHeader: true }),
  page('views/product/detail/universal-control', '编辑'),
  page('views/product/index', '产品', { ownHeader: true }),
  page('views/product/process/universal-process'),

  page('views/EIMS/process/universal-process'),
  page('views/EIMS/detail/universal-detail', '', { ownHeader: true }),
  page('views/EIMS/detail/universal-control'),

  page('views/communal/index'),
  page('views/communal/add-communal'),
  page('views/communal/communal-content', '', { ownHeader: true }),
  page('views/communal/_detail/label', '选择标签'),
  page('views/communal/reward', '打赏'),
  page('views/communal/opinion', '意见'),

  page('views/attendance/attendance', '考勤', { ownHeader: true }),
  page('views/attendance/cardReplacementApproval', '补卡申请', { ownHeader: true }),
  page('views/attendance/cardReplacementRecord', '补卡记录', { ownHeader: true }),
  page('views/attendance/cardReplacementDetail', '补卡详情', { ownHeader: true }),
  page('views/attendance/calendar', '考勤'),
  page('views/attendance/outPunchCrd', '外勤打卡', { subWindows: [outdoorPunch] }),

  page('views/callLog/callLog-home', '客户通讯录', { ownHeader: true, fixed: true }),
  page('views/callLog/to-call-list', '待拨列表', { ownHeader: true }),
  page('views/callLog/CallRecordList', '', { ownHeader: true }),

  page('views/share/applets/render-index', '详情'),
  page('views/share/applets/loadPage', 'TIV'),
  page('views/share/handlePageUrl', '', { ownHeader: true }),
  page('views/share/index/index', '分享配置'),
  page('views/share/index/record', '分享记录'),
  page('views/share/index/userRecord', '用户记录'),
  page('views/share/index/img-cropper', '图片裁剪'),
  page('views/share/applets/render-template'),

  page('renderer/views/vehicle/Index', '记一笔'),
  page('renderer/views/vehicle/SelectLayout', '布局', { buttons: [{ text: '保存' }] }),
  page('views/conferenceCenter/conference-center-default', '会务中心', { buttons: [{ glyph: '\ue725' }] }),

  page('views/copyWriter/index', '文案设计器'),
  page('views/copyWriter/info', '文案详情'),
  page('views/copyWriter/authorConfirm', '', { ownHeader: true }),
  page('views/copyWriter/UnAuthorized', '提示', { ownHeader: true }),

  page('views/previewInfo/index', '', { ownHeader: true }),
  page('views/file/file', '知识库', { ownHeader: true }),
  page('views/map/map', '地图'),
  page('views/chart/chart'),
  page('views/chart/voucherDetails'),
  page('views/demo/demo'),
  page('views/demos/Demo', '组件示例'),
]
