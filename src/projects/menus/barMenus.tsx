// The menus that the app bars of the lists share.

import { navigation } from '../../common/navigation.ts';
import { picture } from '../../common/picture.ts';
import { clientHost, webHost } from '../../common/settings.ts';
import { type Filtrate, PopupMenu } from './PopupMenu.tsx';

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

const fields = {
  projectName: '名称',
  lastEditTime: '编辑时间',
  shareTime: '分享时间',
  owner: '作者',
};

type SortProps = {
  filtrate: Filtrate;
  items: (keyof typeof fields)[];
  changeFiltrate: (field: string, ascending: boolean) => void;
};

export function SortMenu({ filtrate, items, changeFiltrate }: SortProps) {
  return (
    <PopupMenu.Shell
      name="排序"
      button={<img src={picture('sort.png')} width={22} height={22} alt="" />}
      options={{ top: 70, right: 10 }}
      filtrate={filtrate}
      itemPressCallBack={changeFiltrate}
    >
      <h2>排序方式</h2>
      {items.map(field => (
        <PopupMenu.Item key={field} name={field} text={fields[field]} align="left" />
      ))}
    </PopupMenu.Shell>
  );
}
