import type { PermissionKey } from '@/platform/permissions'

const FILES_PURPOSE =
  '便于您使用该功能上传您的照片/图片/视频及用于更换头像、意见反馈、保存相册、聊天图片、证件上传等场景中读取和写入相册和文件内容'

/** The texts that tell the doctor why the app asks for each permission. */
export const authList = {
  CAMERA_EXTERNAL_STORAGE: { title: 'TAVIO对相机/相册权限申请说明', content: FILES_PURPOSE },
  WRITE_EXTERNAL_STORAGE: { title: 'TAVIO对存储空间/照片权限申请说明', content: `${FILES_PURPOSE}。` },
  ACCESS_FINE_LOCATION: {
    title: 'TAVIO对地理位置权限申请说明',
    content: '便于应用程序可以提供基于位置的服务、定位导航、附近搜索等功能。',
  },
  CAMERA: {
    title: 'TAVIO对相机/摄像头权限申请说明',
    content:
      '便于您使用该功能拍照上传您的照片/视频及用于更换头像、意见反馈、保存相册、聊天图片、证件上传等场景中使用',
  },
  RECORD_AUDIO: {
    title: 'TAVIO对麦克风权限申请说明',
    content: '便于您使用该功能语音聊天、发送语音、与客服语音沟通等场景中使用',
  },
} satisfies Record<PermissionKey, { title: string; content: string }>
