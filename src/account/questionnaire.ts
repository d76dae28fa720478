// Questions about a new user's work, and the registration that takes the answers along. No screen asks them yet.
import { type ApiReply, httpClient } from '../common/httpClient.ts';

type WorkState = 'ENTERPRISE' | 'EDUCATION';

type Question = {
  questionId: string;
  /** The number shown before the title, first for people in education, then for all others. */
  id: [number, number];
  type: WorkState | 'commons';
  optionType: 'fillBlank' | 'singleSelect' | 'multipleSelect';
  title: string;
  option: string[];
  maxChooseNum: number;
  /** The placeholder of a text field. */
  notice: string;
};

/** The choice that asks for a text of the user's own. */
const other = '其它';

const software = [
  'SolidWorks',
  'CATIA',
  'Creo/ProE',
  'NX/UG',
  'SolidEdge',
  'Inventor',
  'AutoCAD',
  'Rhino',
  'Maya',
  '3DMax',
  other,
];

const ask = (
  questionId: string,
  id: Question['id'],
  type: Question['type'],
  title: string,
  option: string[],
  maxChooseNum = 1,
): Question => ({
  questionId,
  id,
  type,
  optionType: maxChooseNum > 1 ? 'multipleSelect' : 'singleSelect',
  title,
  option,
  maxChooseNum,
  notice: '',
});

const fillIn = (
  questionId: string,
  id: Question['id'],
  type: Question['type'],
  title: string,
  notice: string,
): Question => ({ ...ask(questionId, id, type, title, []), optionType: 'fillBlank', notice });

export const questionPrompt: readonly Question[] = [
  fillIn('1001', [1, 1], 'ENTERPRISE', '请问您目前所在工作单位名称:', '请输入您所在单位的中文名称'),
  ask(
    '1002',
    [2, 2],
    'ENTERPRISE',
    '请问您目前所从事的行业是什么？(最多选择3项)',
    [
      '机械制造',
      '工业设计',
      '汽车',
      '航空航天',
      '石化设备',
      '轨道交通',
      '船舶',
      '核电',
      '模具',
      '医疗器械',
      '建筑',
      'CAE/CAM/BIM',
      '互联网',
      other,
    ],
    3,
  ),
  ask('1003', [3, 3], 'ENTERPRISE', '您目前主要使用的CAD软件：', software),
  ask('1004', [4, 4], 'ENTERPRISE', '您从事CAD相关工作的年限：', [
    '1年以下',
    '1-3年',
    '3-5年',
    '5-10年',
    '10年以上',
  ]),
  fillIn('1005', [1, 1], 'EDUCATION', '您所在的学校或教育机构：', '请输入中文名称'),
  fillIn('1006', [2, 2], 'EDUCATION', '您所学习或教学的专业：', '请输入中文专业名称'),
  ask('1007', [3, 3], 'EDUCATION', '您使用哪款CAD软件进行学习或教学？', software),
  ask('1008', [4, 5], 'commons', '请问您是通过什么渠道了解到Volmera的？', [
    '网页新闻',
    '同事',
    '朋友介绍',
    '公司推荐',
    '专家推荐',
    other,
  ]),
  ask('1009', [5, 6], 'commons', '请问您本次注册使用Volmera产品的目的是什么？', [
    '工作',
    '学习',
    '培训',
    '合作开发',
    '随便了解一下',
    other,
  ]),
];

type RegisterParam = {
  username: string;
  /** Enciphered. */
  password: string;
  phoneNumber: string;
  registerToken: string;
};

type Answer = {
  questionId: string;
  title: string;
  answer: string[];
  /** What stands in the place of "其它". */
  other?: string;
};

/** `weChat` is there for somebody who comes from WeChat, with the token of that account. */
export function registerWithAnswers(
  { username, password, phoneNumber, registerToken }: RegisterParam,
  profession: WorkState,
  answers: readonly Answer[],
  weChat?: { token: string },
): Promise<ApiReply> {
  return httpClient.post('/account/registerandsavequestionnaire', {
    username,
    password,
    phoneNumber,
    profession,
    registerToken,
    answerList: answers.map(({ questionId, title, answer, other: text = '' }) => ({
      questionId,
      title,
      answer: answer.map(choice => (choice === other ? text : choice)),
    })),
    ...(weChat && { isThirdParty: true, symbol: '1', token: weChat.token }),
  });
}
