import { modal } from './dialogs.ts'

/** 1 for HUAWEI and CMDC, 2 for OPPO, 0 for all others. */
export type BrandCode = 0 | 1 | 2

const places: Record<BrandCode, string> = {
  0: '电话 > 设置 > 通话录音',
  1: '电话 > 设置 > 通话自动录音',
  2: '电话 > 设置 > 通话录音 > 自动录音',
}

const answer = 'phone.recordsCalls'

/** Only a phone's own app can read this setting of the phone; here the user tells what they have set. */
export const recordSetting = {
  CheckRecordStatus: async (_brand: BrandCode): Promise<boolean> => localStorage.getItem(answer) === 'true',

  async ShowRecordSettingDialog(brand: BrandCode): Promise<void> {
    const isOn = await modal({
      title: '自动录音',
      content: `请在手机上打开“${places[brand]}”，通话结束后录音会随跟进一起保存。`,
      confirmText: '已开启',
      cancelText: '未开启',
    })
    localStorage.setItem(answer, String(isOn))
  },
}
