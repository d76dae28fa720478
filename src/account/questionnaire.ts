// Questions about a new user's work, which he may answer when he registers.

export type WorkState = 'ENTERPRISE' | 'EDUCATION';

export type Question = {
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
export const other = '其它';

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

const questionPrompt: readonly Question[] = [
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

type Answer = {
  questionId: string;
  title: string;
  answer: readonly string[];
  /** What stands in the place of "其它". */
  other: string;
};

export type Questionnaire = {
  profession: WorkState;
  /** Keeps the order in which the questions were first answered. */
  answers: readonly Answer[];
};

export const questionsFor = (profession: WorkState) =>
  questionPrompt.filter(({ type }) => type === profession || type === 'commons');

export const answerTo = ({ answers }: Questionnaire, { questionId }: Question): Answer | undefined =>
  answers.find(answer => answer.questionId === questionId);

/**
 * Gives the form with this answer: a choice, or the text of a field. Among several choices, choosing one again takes
 * it back.
 */
export function answerWith(form: Questionnaire, question: Question, value: string): Questionnaire {
  const { answer = [], other: text = '' } = answerTo(form, question) ?? {};
  const next =
    question.optionType === 'multipleSelect' ? toggled(answer, value, question.maxChooseNum) : [value];
  return put(form, question, next, next.includes(other) ? text : '');
}

export const answerOther = (form: Questionnaire, question: Question, text: string): Questionnaire =>
  put(form, question, answerTo(form, question)?.answer ?? [other], text);

function toggled(chosen: readonly string[], value: string, most: number): readonly string[] {
  if (chosen.includes(value)) return chosen.filter(choice => choice !== value);
  return chosen.length < most ? [...chosen, value] : chosen;
}

function put(
  form: Questionnaire,
  question: Question,
  answer: readonly string[],
  other: string,
): Questionnaire {
  const { questionId, title } = question;
  const next = { questionId, title, answer, other };
  const old = answerTo(form, question);
  const answers = old ? form.answers.map(each => (each === old ? next : each)) : [...form.answers, next];
  return { ...form, answers };
}

export function isAnswered(form: Questionnaire): boolean {
  return questionsFor(form.profession).every(question => {
    const { answer = [], other: text = '' } = answerTo(form, question) ?? {};
    return answer.length > 0 && (text !== '' || !answer.includes(other));
  });
}

/** The answers in the form that the service takes. */
export const answerList = ({ answers }: Questionnaire) =>
  answers.map(({ questionId, title, answer, other: text }) => ({
    questionId,
    title,
    answer: answer.map(choice => (choice === other ? text : choice)),
  }));
