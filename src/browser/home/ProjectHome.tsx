import { useState } from 'react';
import { ProjectType } from '../records/enums.ts';
import { MyProjectList } from './MyProjectList.tsx';
import styles from './ProjectHome.module.css';
import { TabPanes } from './TabPanes.tsx';

const tabs = [
  { name: ProjectType.my, title: '我的项目' },
  { name: ProjectType.share, title: '已与我分享' },
  { name: ProjectType.public, title: '公开项目' },
];

export function ProjectHome({ focused }: { focused: boolean }) {
  const [tabName, setTabName] = useState<ProjectType>(ProjectType.my);
  return (
    <div className={styles.screen} data-focused={focused}>
      <header className={styles.bar}>
        <h1>Volmera</h1>
      </header>
      <nav className={styles.tabs}>
        {tabs.map(({ name, title }) => (
          <button key={name} type="button" aria-pressed={name === tabName} onClick={() => setTabName(name)}>
            {title}
          </button>
        ))}
      </nav>
      <TabPanes
        active={tabName}
        panes={{
          my: () => <MyProjectList />,
          share: () => null,
          public: () => null,
        }}
      />
    </div>
  );
}
