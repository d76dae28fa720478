// The menus that the app bars of the lists share.

import { type LiveState, useLive } from '../../common/LiveState.ts';
import { navigation } from '../../common/navigation.ts';
import { picture } from '../../common/picture.ts';
import { clientHost, webHost } from '../../settings.ts';
import type { Order } from '../records/OrderHelper.ts';
import { PopupMenu } from './PopupMenu.tsx';

const pages = {
  帮助手册: `${webHost}/guide/guide.html`,
  指导教程: `${webHost}/appHelp/appGeneral.html`,
  问题反馈: `${clientHost}/feedback`,
};

type HelpPage = keyof typeof pages;

export function HelpMenu({ items }: { items: HelpPage[] }) {
  return (
    <PopupMenu.Shell
      name="帮助"
      button={<img src={picture('help.png')} width={24} height={24} alt="" />}
      options={{ top: 70, right: 50 }}
    >
      {items.flatMap((text, place) => [
        place > 0 && <PopupMenu.Divide key={`${text} line`} />,
        <PopupMenu.Item
          key={text}
          text={text}
          onPress={() => navigation.navigate('ToWeb', { url: pages[text] })}
        />,
      ])}
    </PopupMenu.Shell>
  );
}

type Sortable = LiveState<{ order?: Order }> & { sort(field: string, ascending: boolean): void };
type SortProps = {
  list: Sortable;
  /** The time by which the service orders this list, the latest first. */
  time?: 'lastEditTime' | 'shareTime';
};

const fields = { projectName: '名称', lastEditTime: '编辑时间', shareTime: '分享时间', owner: '作者' };

/** The first press on a field sorts by it with the greatest first. Another press turns the order round. */
export function SortMenu({ list, time = 'lastEditTime' }: SortProps) {
  const { order } = useLive(list);
  return (
    <PopupMenu.Shell
      name="排序"
      button={<img src={picture('sort.png')} width={22} height={22} alt="" />}
      options={{ top: 70, right: 10 }}
    >
      <h2>排序方式</h2>
      {(['projectName', time, 'owner'] as const).map(field => {
        const chosen = order?.field === field ? order : undefined;
        return (
          <PopupMenu.Item
            key={field}
            text={fields[field]}
            align="left"
            isCurrent={field === (order?.field ?? time)}
            sign={chosen && (chosen.ascending ? 'orderUp.png' : 'orderDown.png')}
            onPress={() => list.sort(field, chosen?.ascending === false)}
          />
        );
      })}
    </PopupMenu.Shell>
  );
}
