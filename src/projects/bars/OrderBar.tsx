// A bar of buttons for order, direction, import, creation and type filters. Each list shows those that it can use.
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useState } from 'react';
import { picture } from '../../common/picture.ts';
import { choose } from '../menus/choose.ts';
import { displayName, type NamedItem } from '../records/namedItem.ts';
import { OrderHelper } from '../records/OrderHelper.ts';
import { compare } from '../records/ProjectRecord.ts';
import styles from './OrderBar.module.css';

type Kind = 'part' | 'assembly';
type Document = NamedItem & { createTime?: unknown };

type Props = {
  /** "my", "share", "document" or another list's name. */
  name: string;
  /** Whether the order buttons show. */
  sort?: boolean;
  folder?: readonly object[];
  project?: readonly object[];
  list?: readonly Document[];
  /** Receives folders and projects, or the documents alone. */
  changeOrderGetData?: (first: object[], projects?: object[]) => void;
  reverse?: () => void;
  importDoc?: () => void;
  /** Opens the dialog of a new project ("p") or folder ("f"). */
  manageModal?: (show: boolean, kind: 'p' | 'f') => void;
  /** The only type of documents that shows. */
  filter?: Kind | undefined;
  classifyDoc?: (kind: Kind) => void;
};

type Order = [text: string, folderField: string, projectField: string];
const byName: Order = ['按名称排序', 'folderName', 'projectName'];
const byEdit: Order = ['按最近编辑时间排序', 'lastEditTime', 'lastEditTime'];
const byShare: Order = ['按分享时间排序', 'shareTime', 'shareTime'];
const byOwner: Order = ['按所有者排序', 'createUserName', 'createUserName'];
const docOrders = ['按名称排序', '按创建时间排序'];
const createNewOptions = ['新建项目', '新建文件夹'];

export function OrderBar(props: Props) {
  const {
    name,
    sort = true,
    changeOrderGetData,
    reverse,
    importDoc,
    manageModal,
    filter,
    classifyDoc,
  } = props;
  const orders = [byName, name === 'share' ? byShare : byEdit, byOwner];
  const [isAscending, setIsAscending] = useState(false);
  const [currentOrder, setCurrentOrder] = useState(
    name === 'document' ? '按创建时间排序' : (orders[1]?.[0] ?? ''),
  );

  function changeOrder(index: number) {
    const order = orders[index];
    if (!order) return;
    const [text, folderField, projectField] = order;
    setCurrentOrder(text);
    const [folders] = OrderHelper.sortList(props.folder ?? [], [], folderField, isAscending);
    const [projects] = OrderHelper.sortList(props.project ?? [], [], projectField, isAscending);
    changeOrderGetData?.(folders, projects);
  }

  function changeDocOrder(index: number) {
    setCurrentOrder(docOrders[index] ?? currentOrder);
    const key = (document: Document) => (index === 0 ? displayName(document, 'doc') : document.createTime);
    changeOrderGetData?.([...(props.list ?? [])].sort((a, b) => compare(key(a), key(b))));
  }

  const chooseOrder = () =>
    name === 'document'
      ? choose(docOrders, changeDocOrder)
      : choose(
          orders.map(([text]) => text),
          changeOrder,
        );
  const chooseNew = () => choose(createNewOptions, index => manageModal?.(true, index === 0 ? 'p' : 'f'));

  function turn() {
    setIsAscending(!isAscending);
    reverse?.();
  }

  return (
    <div className={styles.bar}>
      {sort && (
        <div className={styles.group}>
          <button type="button" onClick={chooseOrder}>
            {currentOrder}
          </button>
          <button type="button" aria-label={isAscending ? '升序' : '降序'} onClick={turn}>
            {isAscending ? <ChevronUp /> : <ChevronDown />}
          </button>
        </div>
      )}
      {name === 'my' && (
        <div className={styles.group} data-line>
          <button type="button" onClick={importDoc}>
            导入
          </button>
          <button type="button" onClick={chooseNew}>
            新建
          </button>
        </div>
      )}
      {name === 'document' && (
        <div className={styles.group} data-line={!filter}>
          <FilterButton
            name="装配"
            icon="documents/assembly.png"
            on={filter === 'assembly'}
            press={() => classifyDoc?.('assembly')}
          />
          <FilterButton
            name="零件"
            icon="documents/part.png"
            on={filter === 'part'}
            press={() => classifyDoc?.('part')}
          />
        </div>
      )}
    </div>
  );
}

type FilterProps = { name: string; icon: string; on: boolean; press: () => void };

function FilterButton({ name, icon, on, press }: FilterProps) {
  return (
    <button type="button" aria-label={name} aria-pressed={on} onClick={press}>
      <img src={picture(icon)} width={24} height={24} alt="" />
    </button>
  );
}
