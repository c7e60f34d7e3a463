export interface Explanation {
  title: string
  text: string
}

const storage = {
  title: '存储空间/照片权限说明',
  text: '便于您使用该功能上传您的照片/图片/视频及用于更换头像、创建表单信息、下载等场景中读取和写入相册和文件内容。',
}
const position = {
  title: '精准定位权限说明',
  text: '便于你使用该功能获取定位坐标和详细地址，用于表单信息、打卡等场景获取经纬度坐标。',
}

export const explanations: Record<string, Explanation> = {
  WRITE_EXTERNAL_STORAGE: storage,
  READ_EXTERNAL_STORAGE: storage,
  CALL_PHONE: {
    title: '拨打/管理电话权限说明',
    text: '便于你使用该功能获取客服联系方式，用于了解产品、反馈问题、产品售后等',
  },
  CAMERA: {
    title: '摄像头权限说明',
    text: '便于你使用摄像头拍摄照片进行上传，方便各个模块上传图片信息/更改头像等操作',
  },
  ACCESS_FINE_LOCATION: position,
  ACCESS_COARSE_LOCATION: position,
}
