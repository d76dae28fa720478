import { useCallback, useEffect, useRef, useState } from 'react';
import { picture } from '../../common/picture.ts';
import { useBackPress } from '../../common/screen.ts';
import { useDelay } from '../../common/useDelay.ts';
import { getItem, setItem } from '../../platform/secureStore.ts';
import { AppBar } from '../bars/AppBar.tsx';
import { TabPanes } from '../bars/TabPanes.tsx';
import { TopTabs } from '../bars/TopTabs.tsx';
import { RecycleBinScreen } from '../bin/RecycleBinScreen.tsx';
import { loadOwn, loadPublic, loadShared } from '../list/levels.ts';
import { RowList } from '../list/RowList.ts';
import { HelpMenu, SortMenu } from '../menus/barMenus.tsx';
import { ProjectType } from '../records/enums.ts';
import { MyProjectList } from './MyProjectList.tsx';
import styles from './ProjectHome.module.css';
import { ProjectSearch } from './ProjectSearch.ts';
import { PublicProjectList } from './PublicProjectList.tsx';
import { SharedProjectList } from './SharedProjectList.tsx';

const tabs = [
  { name: ProjectType.my, title: '我的项目' },
  { name: ProjectType.share, title: '已与我分享' },
  { name: ProjectType.public, title: '公开项目' },
];

/** `show` brings the projects tab to the front. */
type Props = { focused: boolean; show: () => void };

export function ProjectHome({ focused, show }: Props) {
  const [tabName, setTabName] = useState<ProjectType>(ProjectType.my);
  const [lists] = useState(() => ({
    my: new RowList(loadOwn('0')),
    share: new RowList(loadShared('0')),
    public: new RowList(loadPublic),
  }));
  const [binOpen, setBinOpen] = useState(false);
  const { search, searching, text, begin, submit, cancel, changeText } = useProjectSearch(focused);
  useFirstGuide();

  const changeTitle = useCallback(
    (name: ProjectType) => {
      setTabName(name);
      search.projectType = name;
      search.search();
    },
    [search],
  );
  const showMine = useCallback(() => {
    show();
    changeTitle(ProjectType.my);
  }, [show, changeTitle]);

  const found = (name: ProjectType) => (searching && name === tabName ? search.results : undefined);
  return (
    <div className={styles.screen}>
      <AppBar
        title="Volmera"
        goBack={searching ? cancel : undefined}
        input={searching ? <SearchInput text={text} change={changeText} submit={submit} /> : undefined}
      >
        <button
          type="button"
          className={styles.search}
          aria-label="搜索"
          onClick={searching ? submit : begin}
        >
          <img src={picture('search.png')} width={28} height={28} alt="" />
        </button>
        {!searching && (
          <>
            <HelpMenu items={['帮助手册', '指导教程', '问题反馈']} />
            <SortMenu
              list={lists[tabName]}
              time={tabName === ProjectType.share ? 'shareTime' : 'lastEditTime'}
            />
          </>
        )}
      </AppBar>
      <TopTabs tabs={tabs} active={tabName} change={changeTitle} />
      <TabPanes
        active={tabName}
        panes={{
          my: () => (
            <MyProjectList
              list={lists.my}
              search={found('my')}
              focused={focused && tabName === ProjectType.my}
              show={showMine}
              endSearch={cancel}
            />
          ),
          share: () => (
            <SharedProjectList
              list={lists.share}
              search={found('share')}
              focused={focused && tabName === ProjectType.share}
            />
          ),
          public: () => (
            <PublicProjectList list={lists.public} search={found('public')} showMine={showMine} />
          ),
        }}
      />
      <button type="button" className={styles.bin} aria-label="回收站" onClick={() => setBinOpen(true)}>
        <img src={picture('delete-btn.png')} width={24} height={24} alt="" />
      </button>
      {binOpen && <RecycleBinScreen close={() => setBinOpen(false)} />}
    </div>
  );
}

type InputProps = { text: string; change: (text: string) => void; submit: () => void };

function SearchInput({ text, change, submit }: InputProps) {
  const input = useRef<HTMLInputElement>(null);
  useEffect(() => input.current?.focus(), []);
  return (
    <form
      className={styles.input}
      onSubmit={event => {
        event.preventDefault();
        input.current?.blur();
        submit();
      }}
    >
      <input
        ref={input}
        type="search"
        enterKeyHint="search"
        placeholder="搜索的项目名称"
        value={text}
        onChange={event => change(event.target.value)}
      />
    </form>
  );
}

/** Search mode ends when the user opens another tab of the home screen. */
function useProjectSearch(focused: boolean) {
  const [search] = useState(() => new ProjectSearch());
  const [searching, setSearching] = useState(false);
  const [text, setText] = useState('');
  const changeText = (typed: string) => {
    search.projectName = typed;
    setText(typed);
  };
  const begin = () => {
    changeText('');
    setSearching(true);
  };
  const submit = () => {
    if (text !== '') search.search();
  };
  const cancel = useCallback(() => {
    setSearching(false);
    search.cancel();
  }, [search]);
  useBackPress(searching, cancel);
  useEffect(() => {
    if (!focused) cancel();
  }, [focused, cancel]);
  return { search, searching, text, begin, submit, cancel, changeText };
}

/** Remembers the first visit on a device: a guide is only for those who come for the first time. */
function useFirstGuide() {
  const later = useDelay();
  useEffect(() => {
    const fail = (error: unknown) => console.warn('guide', error);
    const remember = () => setItem('isFirstGuide', 'IS_FIRST_GUIDE').catch(fail);
    getItem('isFirstGuide').then(seen => seen || later(500, remember), fail);
  }, [later]);
}
