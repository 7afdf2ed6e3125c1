import type { PageSettings } from '@/runtime/page'

/** The names of the fields in a page's query. Only the type check uses them. */
const names = <Name extends string>(): Name | undefined => undefined

/**
 * Every screen of the app with its window settings and its query. `bar` is the style of the title bar, white unless
 * given.
 */
// prettier-ignore
export const pageTable = {
  'pages/home': { title: '首页', tab: true, query: names<'waitCardType' | 'redirect'>() },
  'pages/webview': { query: names<'src' | 'title' | 'iscustom'>() },
  'pages/custom-webview': { closedToLinks: true, noBounce: true, keyboardResizes: true, query: names<'src'>() },
  'pages/contact': { onlyByLink: true, title: '贴心助手', bar: 'blue' },
  'pages/test': { onlyByLink: true, title: '聊天记录', bar: 'blue' },
  'pages/picView': { query: names<'title' | 'url'>() },
  'pages/jumpChat': {},
  'pages/dev-config': { title: 'Tavio医生端-澜栖', bar: 'white', query: names<'token' | 'user_id' | 'is_mock'>() },
  'pages/login': { title: '登录', noBackSwipe: true, keyboardResizes: true, query: names<'cb'>() },
  'pages/signView': { closedToLinks: true, title: '文件签署', bar: 'white', noBackSwipe: true, query: names<'url' | 'redirectUrl' | 'prescriptionId' | 'tradeId' | 'sendType' | 'source'>() },
  'pages/feedback': { onlyByLink: true, title: '意见反馈', bar: 'white' },
  'pages/user': { title: '我的', tab: true, noBounce: true },
  'pages/column-detail': { title: '详情', query: names<'id'>() },

  'pages/article/teaching-list': { title: '患教模板', query: names<'teamId' | 'pageType'>() },
  'pages/article/teaching-edit': { title: '编辑患教', noBounce: true, keyboardResizes: true, query: names<'type' | 'id'>() },
  'pages/article/teaching-detail': { title: '详情', query: names<'id' | 'type' | 'teamId'>() },

  'pages/caseFile/index': { closedToLinks: true, title: '病例讨论文件', noBounce: true, query: names<'discussMeetingId' | 'patientId'>() },

  'pages/commonpage/index': { bar: 'blue-dark-title', query: names<'type'>() },

  'pages/dataManage/patient': { title: '患者', tab: true, query: names<'planId'>() },
  'pages/dataManage/user': { title: '我的', tab: true, noBounce: true },
  'pages/dataManage/detail': { title: '患者详情', query: names<'planPatientId' | 'patientId' | 'taskId' | 'teamId' | 'id' | 'source' | 'status' | 'isDeath'>() },
  'pages/dataManage/uploadMedical': { title: '上传病历', noBounce: true, query: names<'patientId'>() },
  'pages/dataManage/evaluation-edit': { title: '添加疗效评价', query: names<'patientId' | 'teamId' | 'type' | 'id' | 'stage' | 'day'>() },
  'pages/dataManage/evaluation-detail': { title: '疗效评价详情', query: names<'id' | 'type' | 'source' | 'disabled'>() },
  'pages/dataManage/recorddetail/geneDetail': { title: '基因检测详情', query: names<'id'>() },

  'pages/feedback/list': { onlyByLink: true, title: '意见反馈历史', bar: 'white' },

  'pages/home/research': { title: '科研管理', query: names<'current'>() },
  'pages/home/daily': { title: '日常管理', query: names<'current'>() },
  'pages/home/consultation': { title: '问诊管理', query: names<'current'>() },
  'pages/home/research-news': { title: '科研库消息' },

  'pages/im/symptom-scale-list': { title: 'EPRO反馈', query: names<'patientId'>() },

  'pages/inquiry/index': { title: '沟通', keyboardResizes: true, query: names<'team_id' | 'patient_id' | 'type' | 'im_id' | 'source' | 'hideFooter' | 'lastId' | 'chatType'>() },
  'pages/inquiry/inquiry-by-text': { onlyByLink: true, title: '图文问诊' },
  'pages/inquiry/chat-record': { title: '聊天记录', bar: 'blue', query: names<'team_id' | 'patient_id' | 'type' | 'oldName' | 'endTime'>() },
  'pages/inquiry/add-prescription': { title: '开处方', query: names<'patientId' | 'prescriptionId' | 'navigateBackDelta' | 'tradeId' | 'source'>() },
  'pages/inquiry/disease-describe': { query: names<'tradeId'>() },
  'pages/inquiry/prescription': { title: '处方列表', root: true },
  'pages/inquiry/add-diagnose': { title: '诊断', bar: 'blue', query: names<'patientId'>() },
  'pages/inquiry/finish-inquiry': { title: '填写病历', bar: 'blue', query: names<'tradeId' | 'source'>() },
  'pages/inquiry/mdtList': { title: 'MDT团队', noBounce: true, keyboardResizes: true },
  'pages/inquiry/select-physician-detail': { title: '医生介绍', noBounce: true, keyboardResizes: true, query: names<'userId' | 'patientId' | 'source' | 'current'>() },
  'pages/inquiry/physician-list': { title: '选择医生', noBounce: true, keyboardResizes: true, query: names<'teamId'>() },
  'pages/inquiry/pdf-view': { title: '文件预览', bar: 'white', query: names<'filePath' | 'url' | 'title'>() },

  'pages/invitation/index': { onlyByLink: true, title: '邀请函', query: names<'id'>() },

  'pages/management-plan/scale-detail': { title: '量表详情', query: names<'id'>() },
  'pages/management-plan/scale-record-detail': { title: '详情', query: names<'id' | 'imChatRoomId' | 'imMessageId' | 'reviewStatus'>() },
  'pages/management-plan/scale-detail1': { onlyByLink: true, title: '量表详情', bar: 'white' },
  'pages/management-plan/patient-list': { title: '管理患者', query: names<'planId' | 'followUpStatus' | 'teamId'>() },
  'pages/management-plan/detail': { title: '管理计划', query: names<'id' | 'source'>() },
  'pages/management-plan/list': { title: '我的管理计划' },
  'pages/management-plan/add-patient': { title: '添加患者', bar: 'blue', query: names<'planId'>() },
  'pages/management-plan/share-plan': { closedToLinks: true, title: '选择团队', query: names<'id' | 'teamId'>() },
  'pages/management-plan/select-patient-list': { title: '选择患者', bar: 'blue', query: names<'planId' | 'followUpStatus'>() },
  'pages/management-plan/select-list': { title: '选择管理计划', bar: 'white', noBounce: true, query: names<'teamId' | 'teamName'>() },
  'pages/management-plan/edit': { title: '管理计划编辑', bar: 'white', query: names<'id' | 'templateId' | 'teamId' | 'teamName' | 'patientId' | 'source'>() },
  'pages/management-plan/scale-list': { title: '量表', bar: 'white', query: names<'targetType' | 'teamId' | 'pageType'>() },

  'pages/medical/index': { title: '病例讨论', query: names<'source' | 'id'>() },
  'pages/medical/medical-initiate': { title: '发起会议', query: names<'id'>() },
  'pages/medical/meeting': { title: '会议', noBackSwipe: true, background: '#2d3033', query: names<'id'>() },
  'pages/medical/medical-detail': { title: '病例讨论', query: names<'id' | 'source'>() },
  'pages/medical/officeOnline': { title: '文件预览', bar: 'white', query: names<'url' | 'name'>() },
  'pages/medical/officeWeb': { title: '文件预览', noBackSwipe: true, query: names<'url' | 'name'>() },
  'pages/medical/meetingWeb': { title: '会议', bar: 'white', query: names<'url' | 'name'>() },
  'pages/medical/medical-detail-accept': { closedToLinks: true, title: '病例讨论', query: names<'id'>() },
  'pages/medical/medical-detail-file': { title: '预览文件', query: names<'status' | 'id'>() },
  'pages/medical/medical-detail-patient': { closedToLinks: true, title: '选择患者', noBackSwipe: true, query: names<'id'>() },
  'pages/medical/medical-initiate-add-user': { title: '添加医生', noBounce: true, query: names<'source' | 'meetingState'>() },
  'pages/medical/medical-initiate-remind': { title: '设置提醒', noBackSwipe: true },
  'pages/medical/medical-initiate-time': { title: '选择提醒时间', noBounce: true, query: names<'timeType' | 'index'>() },

  'pages/message/index': { title: '消息', tab: true, bottomDistance: 150 },
  'pages/message/sys': { query: names<'messageType' | 'keywords' | 'msgCategoryGroup' | 'createDate' | 'allTeam'>() },
  'pages/message/week': { onlyByLink: true, query: names<'id'>() },
  'pages/message/team': { query: names<'teamId' | 'startTime' | 'endTime'>() },

  'pages/news/list': { title: '资讯列表', query: names<'parentCategoryId' | 'id'>() },

  'pages/order/list': { title: '订单列表', query: names<'current' | 'current2' | 'teamId'>() },
  'pages/order/follow-up-intro': { title: '随访服务包介绍' },
  'pages/order/detail': { title: '订单详情', query: names<'id' | 'type' | 'source'>() },
  'pages/order/personal-detail': { title: '订单详情', query: names<'id' | 'tradeId' | 'type'>() },
  'pages/order/follow-detail': { title: '订单详情', query: names<'id' | 'tradeId' | 'type'>() },
  'pages/order/report-detail': { title: '电子处方', query: names<'tradeId' | 'type'>() },
  'pages/order/diagnosticReport': { title: '会诊报告', noBackSwipe: true, query: names<'tradeId' | 'fillInType' | 'currentIsTeamAdmin'>() },

  'pages/patient/add': { onlyByLink: true, title: '添加患者', bar: 'white' },
  'pages/patient/list': { title: '患者列表', tab: true, query: names<'planId'>() },
  'pages/patient/bind-team': { onlyByLink: true, title: '绑定医生', bar: 'white', query: names<'teamUserId'>() },
  'pages/patient/group-list': { title: '分组管理', bar: 'white', query: names<'type'>() },
  'pages/patient/update-group': { onlyByLink: true, title: '分组管理', bar: 'white', query: names<'patientId'>() },
  'pages/patient/request-detail': { onlyByLink: true, title: '患者申请详情', bar: 'white', query: names<'teamPatientId' | 'patientId'>() },
  'pages/patient/request-list': { title: '患者报到', query: names<'keywords' | 'msgCategoryGroup' | 'createDate'>() },
  'pages/patient/selectUserList': { onlyByLink: true, title: '选择患者', bar: 'blue' },
  'pages/patient/detail': { title: '患者详情', query: names<'planPatientId' | 'patientId' | 'taskId' | 'teamId' | 'id' | 'source' | 'transferId' | 'toTeamId' | 'transferPatientId' | 'status' | 'current' | 'from' | 'filter' | 'targetId' | 'subTargetId' | 'discussMeetingId' | 'currentPatientId' | 'bindUserId' | 'toUserId' | 'showTransferButton' | 'synchroConfigs' | 'showTag' | 'showRemark' | 'reviewStatus'>() },
  'pages/patient/detail-management-recommend': { title: '推荐管理计划', query: names<'patientId' | 'patientName' | 'teamId'>() },
  'pages/patient/remark': { title: '患者备注', noBounce: true, keyboardResizes: true, noScrollBar: true, query: names<'patientId' | 'isPermission' | 'teamId' | 'toUserId' | 'toTeamId'>() },
  'pages/patient/overview-settings': { title: '患者概览设置', query: names<'patientId' | 'teamId'>() },
  'pages/patient/info': { title: '患者资料', query: names<'id' | 'tabIndex' | 'source' | 'caseId'>() },
  'pages/patient/add-ae': { title: '不良事件记录', query: names<'patientId' | 'id' | 'type' | 'fromId' | 'editType' | 'aeName' | 'startDate' | 'ctcaeLevel' | 'teamId'>() },
  'pages/patient/team-chart': { title: 'PRO统计' },
  'pages/patient/evaluation-detail': { title: '疗效评价详情', query: names<'id' | 'type' | 'source' | 'disabled'>() },
  'pages/patient/evaluation-edit': { title: '添加疗效评价', query: names<'patientId' | 'teamId' | 'type' | 'id' | 'stage' | 'day'>() },
  'pages/patient/warning-record': { title: '指标预警', query: names<'patientId' | 'allTeam' | 'showCall'>() },
  'pages/patient/manage/group/updateGroup': { onlyByLink: true, closedToLinks: true, title: '分组管理', query: names<'teamPatientIds' | 'type' | 'title' | 'from' | 'oldPatientGroupNames' | 'back'>() },
  'pages/patient/manage/group/index': { title: '分组管理' },
  'pages/patient/manage/group/group': { closedToLinks: true, title: '选择分组', query: names<'source' | 'type' | 'patientId' | 'teamPatientId'>() },
  'pages/patient/manage/tag/updateTag': { closedToLinks: true, query: names<'type' | 'templateType' | 'patientId' | 'teamPatientIds' | 'title' | 'from' | 'back'>() },
  'pages/patient/manage/tag/index': { title: '标签管理' },
  'pages/patient/manage/tag/tag': { closedToLinks: true, title: '选择标签', query: names<'source' | 'type' | 'patientId' | 'teamPatientId'>() },
  'pages/patient/manage/team/select-team-or-doctor': { closedToLinks: true, title: '选择接管对象', query: names<'nowTeamId'>() },
  'pages/patient/manage/team/confirm': { closedToLinks: true, title: '转移确认', query: names<'transferType' | 'fromTeamId' | 'teamId' | 'doctorId' | 'teamPatientIds'>() },
  'pages/patient/manage/team/select-receive-team': { closedToLinks: true, title: '选择管理团队', noScrollBar: true, query: names<'transferPatientId' | 'nowTeamId' | 'patientId' | 'from'>() },
  'pages/patient/manage/team/index': { onlyByLink: true, closedToLinks: true, title: '选择管理团队', noScrollBar: true, query: names<'nowTeamId'>() },
  'pages/patient/manage/view/index': { onlyByLink: true, title: '小组', bar: 'blue', query: names<'name'>() },
  'pages/patient/management/detail': { onlyByLink: true, title: '患者管理计划详情', bar: 'blue', query: names<'id'>() },
  'pages/patient/management/edit': { title: '修改管理计划', query: names<'id' | 'nodeId'>() },
  'pages/patient/message/report': { onlyByLink: true, title: '聊天记录', bar: 'blue' },
  'pages/patient/message/new_batch': { title: '群发消息' },
  'pages/patient/message/batch': { title: '群发消息', noBackSwipe: true, query: names<'type'>() },
  'pages/patient/message/components/notice': { title: '发送公告', noBackSwipe: true },
  'pages/patient/recorddetail/detail': { title: '详情', bar: 'blue', query: names<'id' | 'patientId' | 'teamId'>() },
  'pages/patient/recorddetail/geneDetail': { title: '基因检测详情', query: names<'id'>() },
  'pages/patient/transApply/index': { onlyByLink: true, title: '转移申请', bar: 'blue' },
  'pages/patient/update-team/selectUserList': { onlyByLink: true, title: '选择患者', bar: 'blue' },
  'pages/patient/warning/patients_select': { title: '选择患者', query: names<'handler' | 'teamPermissionList'>() },
  'pages/patient/warning/view': { title: '自定义预警详情', query: names<'id' | 'patientId' | 'filter' | 'from'>() },
  'pages/patient/warning/edit': { title: '添加预警', bar: 'blue', query: names<'info'>() },
  'pages/patient/warning/index': { title: '自定义预警', bar: 'blue', query: names<'patientId' | 'parseTemplateName' | 'id' | 'filter'>() },
  'pages/patient/warning/patients': { title: '选择患者', query: names<'patientId' | 'handler' | 'teamPermissionList' | 'shortKeyIndicators' | 'patients'>() },

  'pages/patient-laxin/index': { title: '我的心愿灯', noBounce: true },
  'pages/patient-laxin/record': { title: '领取记录' },
  'pages/patient-laxin/rule': { title: '活动规则' },
  'pages/patient-laxin/collection': {},
  'pages/patient-laxin/invite/index': { title: 'Tavio医生端-澜栖', noBounce: true, query: names<'from'>() },
  'pages/patient-laxin/invite/landing': { onlyByLink: true, title: 'Tavio医生端-澜栖', query: names<'invitationCode' | 'qrCodeId' | 'sendType'>() },
  'pages/patient-laxin/invite/register': { title: 'Tavio医生端-澜栖', query: names<'invitationCode' | 'qrCodeId' | 'sendType' | 'trackingId'>() },
  'pages/patient-laxin/invite/protocol': { query: names<'dataCode'>() },
  'pages/patient-laxin/invite/record': { title: '我的澜豆', query: names<'from'>() },
  'pages/patient-laxin/invite/rule': { title: '活动规则' },

  'pages/physician/certification': { onlyByLink: true, title: '医生认证', bar: 'white', query: names<'id'>() },
  'pages/physician/hospital': { title: '选择医院', bar: 'white' },
  'pages/physician/idcard': { onlyByLink: true, title: '医生认证', bar: 'white' },
  'pages/physician/business-card': { title: '二维码名片', query: names<'index' | 'showTab'>() },
  'pages/physician/share-info': { title: '医生认证', bar: 'white', query: names<'id'>() },
  'pages/physician/intro': { title: '医生简介', bar: 'white', query: names<'id'>() },
  'pages/physician/specialty': { title: '擅长领域', bar: 'white', query: names<'id'>() },

  'pages/popup/index': { overlay: true, noBackSwipe: true },

  'pages/reply-template/list': { title: '选择模板', query: names<'teamId' | 'type' | 'timestamp' | 'select' | 'source' | 'templateFromType' | 'scaleId' | 'formId'>() },
  'pages/reply-template/editTemplate': { title: '添加模板', noBackSwipe: true, query: names<'type' | 'id' | 'templateType' | 'addType' | 'source'>() },

  'pages/search/search-im': { title: '搜索', query: names<'imChatRoomId' | 'team_id' | 'patient_id'>() },
  'pages/search/search-im-image': { title: '图片搜索', query: names<'imChatRoomId'>() },
  'pages/search/search-im-common': { title: '通用搜索', query: names<'searchType' | 'source' | 'imChatRoomId' | 'msgCategoryGroup' | 'date' | 'keywords'>() },
  'pages/search/search-list': { title: '搜索' },
  'pages/search/search-list-text': { title: '文字搜索', query: names<'patientName' | 'imChatRoomId' | 'keywords' | 'msgCategoryGroup' | 'date'>() },
  'pages/search/search-list-common': { title: '通用搜索', query: names<'searchType' | 'date'>() },
  'pages/search/search-date': { title: '日期', query: names<'searchType' | 'source' | 'imChatRoomId' | 'team_id' | 'patient_id'>() },

  'pages/setting/message': { onlyByLink: true, title: '消息通知', bar: 'white' },

  'pages/team/add': { title: '创建团队', query: names<'pl' | 'type' | 'teamId' | 'source' | 'id'>() },
  'pages/team/create-team': { title: '创建团队', query: names<'teamId' | 'source' | 'teamFromType' | 'step'>() },
  'pages/team/create-team-success': { closedToLinks: true, title: '创建团队成功', query: names<'teamName' | 'teamId' | 'chargeType' | 'source'>() },
  'pages/team/create-team-mdt': { title: '创建团队', query: names<'teamId' | 'source' | 'teamFromType' | 'step'>() },
  'pages/team/edit': { onlyByLink: true, title: '创建团队', bar: 'white', query: names<'id' | 'source'>() },
  'pages/team/list': { title: '我的团队' },
  'pages/team/assistant': { closedToLinks: true, title: '团队医助设置', query: names<'id' | 'teamAdminUserId' | 'teamAdminUserName' | 'teamType' | 'source' | 'teamId' | 'from'>() },
  'pages/team/doctor': { closedToLinks: true, title: '主管医生设置', query: names<'teamId' | 'source'>() },
  'pages/team/welcome': { closedToLinks: true, title: '团队欢迎语设置' },
  'pages/team/reception-time': { onlyByLink: true, title: '查看团队接诊时间', query: names<'teamId'>() },
  'pages/team/user-list': { query: names<'id' | 'source'>() },
  'pages/team/editContent': { noBounce: true, noBackSwipe: true, keyboardResizes: true, query: names<'id' | 'type'>() },
  'pages/team/mdtTeamDetail': { title: '团队详情', query: names<'teamId' | 'tradeId' | 'source' | 'operation'>() },
  'pages/team/add-team-user': { closedToLinks: true, title: '添加团队成员', query: names<'id' | 'teamType' | 'from'>() },
  'pages/team/team-user-permission': { closedToLinks: true, title: '权限设置', query: names<'teamUserId' | 'source' | 'userId' | 'name' | 'teamName'>() },
  'pages/team/patient-stats': { title: '数据概览' },
  'pages/team/transfer/transfer-request': { title: '转移申请', noBounce: true, query: names<'current' | 'forceCurrent' | 'transferId'>() },

  'pages/user/identified': { title: '选择认证身份', query: names<'redirect'>() },
  'pages/user/userInfo': { title: '我的认证', query: names<'userType' | 'from' | 'source'>() },
  'pages/user/submitSuccess': { closedToLinks: true, title: '提交认证' },
  'pages/user/bankCard': { title: '我的银行卡设置', query: names<'showBtn'>() },
  'pages/user/aboutus': { title: '关于Tavio' },
  'pages/user/favorite': { title: '我的收藏' },
  'pages/user/personal': { title: '个人中心' },
  'pages/user/summary': { onlyByLink: true, title: 'Tavio年终报告', query: names<'userId' | 'isMySelf' | 'showHeader' | 'name' | 'iscustom'>() },
  'pages/user/privacySetting': { title: '隐私设置', bar: 'white' },
  'pages/user/onlineReceive': { title: '在线接诊', noBackSwipe: true, query: names<'current' | 'teamId' | 'state'>() },
  'pages/user/view-app-examples': { title: '随访服务包回复时间设置' },
  'pages/user/feedback': { title: '意见反馈', noBackSwipe: true },
  'pages/user/aiChat/index': { title: '科研灵感', noBounce: true },
  'pages/user/myBill/list': { title: '我的账单', query: names<'current'>() },
  'pages/user/myBill/detail': { title: '账单详情', query: names<'billPeriod' | 'businessType'>() },
  'pages/user/myBill/sub-detail': { title: '收入结算详情', query: names<'billPeriod' | 'subBusinessType'>() },
  'pages/user/orvena/index': { title: 'Orvena', noBounce: true, keyboardResizes: true },
  'pages/user/orvena/team': { closedToLinks: true, title: '选择团队', noBounce: true, query: names<'id' | 'type'>() },
  'pages/user/orvena/setting': { closedToLinks: true, title: '启用设置', noBounce: true, query: names<'id' | 'type'>() },
  'pages/user/orvena/template/index': { title: '新建自定义模板', noBounce: true, keyboardResizes: true, query: names<'id' | 'form' | 'timestamp'>() },
  'pages/user/orvena/template/detail': { title: '模板详情', noBounce: true, query: names<'id'>() },
  'pages/user/setting/index': { title: '设置', bar: 'white' },
} satisfies Record<string, PageSettings>

type Table = typeof pageTable
export type Route = keyof Table

/** The names of the fields in a route's query. A shared link may add `shareKey` to any route. */
export type QueryName<R extends Route> =
  'shareKey' | (Table[R] extends { query: infer Name } ? Extract<Name, string> : never)

/** The routes that the app itself opens. */
export type LinkedRoute = {
  [R in Route]: Table[R] extends { onlyByLink: true } ? never : R
}[Route]

export const isRoute = (text: string): text is Route => Object.hasOwn(pageTable, text)
