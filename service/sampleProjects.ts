// Folders and projects of an engineering office: enough for three pages of every list.
import type { Folder, Project, Share } from './records.ts';

type Person = { id: string; name: string };

const me: Person = { id: '1', name: '林工' };
const colleagues: Person[] = [
  { id: 'zhoumin', name: '周敏' },
  { id: 'chenjianguo', name: '陈建国' },
  { id: 'zhaosiyuan', name: '赵思远' },
  { id: 'sunli', name: '孙立' },
];

/** Each name with the picture that shows it: `node scripts/thumbnails/draw.mjs` draws them. */
const parts: [name: string, picture: string][] = [
  ['行星减速器 PX-90', 'planetary'],
  ['离心泵叶轮', 'impeller'],
  ['六轴机械臂 底座', 'turret'],
  ['液压集成阀块', 'manifold'],
  ['风电主轴轴承座', 'pillow'],
  ['新能源电机端盖', 'endcap'],
  ['滚珠丝杠滑台', 'slide'],
  ['斜齿轮轴 Z28', 'gearshaft'],
  ['高压管道法兰 DN80', 'flange'],
  ['伺服电机安装座', 'bracket'],
  ['控制器散热外壳', 'heatsink'],
  ['V6 发动机活塞', 'piston'],
  ['数控转台 蜗轮', 'gear'],
  ['深沟球轴承 6208', 'bearing'],
  ['无人机折叠机臂', 'arm'],
  ['涡轮增压器壳体', 'volute'],
  ['真空腔体观察窗', 'flange'],
  ['输送线主动辊筒', 'roller'],
  ['联轴器 LM-45', 'coupling'],
  ['曲柄连杆机构', 'rod'],
  ['注塑模具 型腔板', 'mould'],
  ['自动化夹具 定位块', 'bracket'],
  ['变速箱中间齿轮', 'gear'],
  ['水冷板流道', 'manifold'],
  ['凸轮分割器 出力盘', 'turret'],
  ['工业机器人手腕', 'planetary'],
  ['卧式加工中心 尾座', 'pillow'],
  ['轻量化悬臂支架', 'arm'],
  ['多级离心泵 导叶', 'impeller'],
  ['主轴箱 锁紧螺母', 'coupling'],
  ['光学平台调整座', 'slide'],
  ['电池包冷却端板', 'heatsink'],
];
const folders = [
  '减速器系列',
  '泵与阀门',
  '客户项目 2025',
  '机器人产线',
  '标准件库',
  '夹具与工装',
  '试制车间',
];
const subfolders = ['图纸归档', '零件', '装配体', '外购件'];
const labels = ['量产', '试制', '待评审', '钣金', '铸件', '机加工', '3D 打印'];

const day = 86_400_000;

/** The ids of the samples are numbers, and those of all others aren't. */
export const isSample = ({ id }: Project): boolean => /^\d+$/.test(id);

export function sampleItems() {
  const now = Date.now();
  const all = {
    folders: [] as Folder[],
    projects: [] as Project[],
    shares: [] as Share[],
    /** Names that something can be shared with. */
    colleagues: colleagues.map(({ id }) => id),
  };
  let count = 0;
  let named = 0;

  /** Each level's items in the order of their last edits; `place` counts from the latest. */
  const item = (owner: Person, folderCode: string, place: number) => {
    count += 1;
    const age = (0.3 + place * 2.6 + (place % 3) * 0.7 + (count % 7) * 0.1) * day;
    const person = {
      ownerId: owner.id,
      ownerName: owner.name,
      createUserId: owner.id,
      createUserName: owner.name,
    };
    const times = { createTime: now - age - 40 * day, lastEditTime: Math.round(now - age) };
    return { id: String(1000 + count), folderCode, ...person, ...times, inTrash: false };
  };

  function folder(folderName: string, place: number, owner: Person, folderCode = '0'): Folder {
    const made = { ...item(owner, folderCode, place), folderName };
    all.folders.push(made);
    return made;
  }

  function projects(
    amount: number,
    owner: (place: number) => Person,
    folderCode = '0',
    suffix = '',
  ): Project[] {
    const made = Array.from({ length: amount }, (_, place) => {
      const [name, picture] = parts[named++ % parts.length] ?? ['', ''];
      return {
        ...item(owner(place), folderCode, place),
        projectName: name + suffix,
        privateOwned: place % 3 !== 1,
        labels: labels.filter((_, at) => (place + at * 3) % 7 === 0).map(labelName => ({ labelName })),
        likeCount: (place * 7) % 23,
        copyCount: (place * 3) % 8,
        thumbnail: place % 11 === 7 ? '' : picture,
      };
    });
    all.projects.push(...made);
    return made;
  }

  const share = (shared: Folder | Project, place: number) =>
    all.shares.push({
      targetId: `s${shared.id}`,
      kind: 'folderName' in shared ? 'f' : 'p',
      itemId: shared.id,
      userId: me.id,
      targetName: 'demo',
      sharerId: shared.ownerId,
      permission: place % 2 ? 'Read' : 'Write',
      accessRights: place % 2 ? ['Copy', 'Comment'] : ['Copy', 'Export', 'Comment', 'Share'],
      shareTime: shared.lastEditTime + 3_600_000,
    });

  const colleague = (place: number) => colleagues[place % colleagues.length] ?? me;
  const mine = () => me;

  for (const [place, name] of folders.entries()) {
    const { id } = folder(name, place, me);
    projects(place === 0 ? 24 : 3 + place, mine, id);
    for (const [at, inner] of subfolders.slice(place % 3).entries())
      projects(4, mine, folder(inner, at, me, id).id);
  }
  projects(32, mine);

  for (const [place, name] of ['供应商来图', '联合设计 传动', '评审资料'].entries()) {
    const shared = folder(name, place, colleague(place));
    share(shared, place);
    projects(12, () => colleague(place), shared.id);
    projects(5, () => colleague(place), folder('旧版本', 0, colleague(place), shared.id).id);
  }
  for (const [place, shared] of projects(26, colleague, '0', '（协作）').entries()) share(shared, place);

  for (const open of projects(34, colleague)) open.privateOwned = false;

  for (let place = 0; place < 19; place += 1)
    folder(`${subfolders[place % 4]} ${2024 - place}`, place, me).inTrash = true;
  for (const old of projects(31, mine, '0', ' 旧版')) old.inTrash = true;
  all.shares.sort((a, b) => a.shareTime - b.shareTime);
  return all;
}
