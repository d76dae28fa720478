// What users do, by the place where they are.
import type { AppUser } from './AppUser.ts';

type Act = (user: AppUser) => Promise<void>;
type Acts = Readonly<Record<string, Act>>;

const names = async (u: AppUser, pattern: RegExp) =>
  (await u.see(eyes => eyes.names())).filter(name => pattern.test(name));
const oneOf = async (u: AppUser, pattern: RegExp) => u.tap(await u.choose(() => names(u, pattern)));

const tap =
  (...all: readonly string[]): Act =>
  async u => {
    for (const name of all) await u.tap(name);
  };
const digits = ['12', '34', '56', '78'];
const number = ({ dice }: AppUser) => `${dice.oneOf(digits)}${dice.oneOf(digits)}`;

async function openPanel(u: AppUser, name: string): Promise<void> {
  if (!(await u.sees('收起'))) await u.tap(name);
}
async function confirmOrCancel(u: AppUser): Promise<void> {
  await u.tap(u.dice.chance(0.75) ? '确认' : '取消');
}
const closes = async (u: AppUser, panel: string) => {
  if (u.dice.chance(0.7)) await u.tap('关闭', { in: panel });
};

// ------------------------------------------- in a document

async function openComments(u: AppUser): Promise<void> {
  if (!(await u.sees('发送'))) await u.tap('注释');
}
/** Selects a row of the tree, which uncovers its buttons, and presses one of them. */
async function withRow(u: AppUser, panel: string, button: RegExp): Promise<void> {
  await openPanel(u, panel);
  const [name, isSelected] = await u.choose(() => u.see(eyes => eyes.rows()));
  if (!isSelected) await u.tap(name);
  await u.tap(await u.choose(async () => (await names(u, button)).filter(text => text.endsWith(` ${name}`))));
}

const comment = (u: AppUser, button: string) =>
  u.choose(async () =>
    (await u.see(eyes => eyes.comments())).flatMap(([text, buttons]) =>
      buttons.includes(button) ? text : [],
    ),
  );

const looking: Acts = {
  undo: tap('撤销'),
  redo: tap('重做'),
  undoTwice: tap('撤销', '撤销'),
  select: u => u.face(),
  async measure(u) {
    await u.tap('测量');
    await u.face();
    if (u.dice.chance(0.5)) await u.face();
    await closes(u, '测量');
  },
  async units(u) {
    await u.tap('测量');
    await u.face();
    for (const _ of [1, 2]) {
      await oneOf(u, /^(mm|cm|m|in|ft|yd)[²³]?$/);
      await u.tap(u.dice.oneOf(['毫米', '厘米', '米', '英寸', '英尺']));
    }
    await u.tap('关闭', { in: '测量' });
  },
  async mass(u) {
    await u.tap('质量属性');
    await u.tap('选择整个文档');
    await closes(u, '质量属性');
  },
  async section(u) {
    await u.tap('剖视图');
    // A section that was kept is hidden now.
    if (!(await u.sees('确认'))) return;
    if (u.dice.chance(0.5)) await u.face();
    else await oneOf(u, /^(上|前|右)视基准面$/);
    if (u.dice.chance(0.3)) await u.tap('反向剖切');
    await confirmOrCancel(u);
  },
  async mode(u) {
    await u.tap('显示方式');
    await u.tap(u.dice.oneOf(['边线', '着色', '半透明', '着色带隐藏边', '消除隐藏边', '着色无边线']));
  },
  async view(u) {
    await u.tap('视图');
    await u.tap(u.dice.oneOf(['上视图', '左视图', '前视图', '等轴测']));
  },
  saveView: tap('视图', '保存当前视图'),
  async comment(u) {
    await openComments(u);
    await u.type(`孔距要核对 ${number(u)}`);
    await u.tap('发送');
    await closes(u, '注释');
  },
  async answer(u) {
    await openComments(u);
    await u.tap('回复', { in: await comment(u, '回复') });
    await u.type(`好的 ${number(u)}`);
    await u.tap('发送');
  },
  async editComment(u) {
    await openComments(u);
    await u.tap('编辑', { in: await comment(u, '编辑') });
    await u.type(`改过 ${number(u)}`);
    await u.tap('发送');
  },
  async deleteComment(u) {
    await openComments(u);
    await u.tap('删除注释', { in: await comment(u, '删除注释') });
    await u.tap('确定');
  },
  leave: u => u.tap('返回', { isLast: true }),
};

const part: Acts = {
  ...looking,
  async hideGroup(u) {
    await openPanel(u, '特征面板');
    await oneOf(u, /^(隐藏|显示) (实体|曲面|曲线):/);
  },
  hideRow: u => withRow(u, '特征面板', /^(隐藏|显示) /),
  async moveFace(u) {
    await u.tap('移动面');
    await u.face();
    await u.type(u.dice.oneOf(['2', '3', '5', '-1', '-2']), u.dice.oneOf(['X', 'Y', 'Z']));
    await u.enter();
    await confirmOrCancel(u);
  },
  async emptySketch(u) {
    await u.tap('草图');
    await u.tap(u.dice.oneOf(['上视基准面', '前视基准面', '右视基准面']));
    await u.tap('完成草图');
  },
};

const assembly: Acts = {
  ...looking,
  hideInstance: u => withRow(u, '装配面板', /^(隐藏|显示) /),
  seeThrough: u => withRow(u, '装配面板', /^(透明|不透明) /),
  async unfold(u) {
    await openPanel(u, '装配面板');
    await oneOf(u, /^展开 /);
  },
};

// ------------------------------------------- in lists

/** Dialogs close with the answer. A hasty user closes them himself and goes on. */
async function submit(u: AppUser, button: string): Promise<void> {
  await u.tap(button, { isLast: true });
  await u.closeEarly();
}
const row = (u: AppUser) => u.choose(() => u.see(eyes => eyes.listed()));
/** The buttons of a document's card come with a long press, those of other rows with a swipe. */
async function withItem(u: AppUser, button: string): Promise<void> {
  const name = await row(u);
  if (await u.isCard(name)) {
    await u.hold(name);
    await u.tap(button, { isLast: true });
  } else {
    await u.swipe(name);
    await u.tap(button, { in: name });
  }
}

const inList: Acts = {
  async newFolder(u) {
    await u.tap('新建', { isLast: true });
    await u.tap('文件夹');
    await u.type(`文件夹 ${number(u)}`);
    await submit(u, '确定');
  },
  open: async u => u.open(await row(u)),
  async rename(u) {
    await withItem(u, '重命名');
    await u.type(`改名 ${number(u)}`);
    await submit(u, '修改');
  },
  async remove(u) {
    await withItem(u, '删除');
    await submit(u, '删除');
  },
  async sort(u) {
    await u.tap('排序', { isLast: true });
    await u.tap(u.dice.oneOf(['名称', '编辑时间', '作者']));
  },
};

const home: Acts = {
  ...inList,
  async newProject(u) {
    await u.tap('新建', { isLast: true });
    await u.tap('项目');
    await u.type(`项目 ${number(u)}`);
    await submit(u, '确定');
  },
  async share(u) {
    await u.tap('分享', { in: await row(u) });
    await u.type('zhoumin');
    await u.tap('分享', { isLast: true });
    await u.tap('关闭', { isLast: true });
  },
  tab: u => u.tap(u.dice.oneOf(['我的项目', '已与我分享', '公开项目'])),
  async restore(u) {
    await u.tap('回收站');
    const way = u.dice.oneOf(['恢复', '删除']);
    await withItem(u, way);
    await submit(u, way);
    await u.tap('返回', { isLast: true });
  },
  signOut: tap('我的', '退出登录', '确定'),
};

const back: Acts = { back: u => u.tap('返回', { isLast: true }) };

export const actions: Readonly<Record<string, Acts>> = {
  part,
  assembly,
  Home: home,
  FolderList: { ...inList, ...back },
  DocumentList: { ...inList, ...back },
  elsewhere: back,
};
