import { type ComponentType, useCallback, useState } from 'react';
import { picture } from '../../common/picture.ts';
import { TabPanes } from '../bars/TabPanes.tsx';
import { TaskHome } from '../tasks/TaskHome.tsx';
import styles from './HomeScreen.module.css';
import { ProjectHome } from './ProjectHome.tsx';

const tabs = [
  { key: 'project', title: '项目', size: 22 },
  { key: 'task', title: '任务', size: 24 },
  { key: 'mySelf', title: '我的', size: 20 },
] as const;

type Tab = (typeof tabs)[number]['key'];

/** The user's own page belongs to the account screens, so whoever mounts this screen hands it in. */
type Props = { SetUpScreen: ComponentType };

export function HomeScreen({ SetUpScreen }: Props) {
  const [tab, setTab] = useState<Tab>('project');
  const showProjects = useCallback(() => setTab('project'), []);
  return (
    <div className={styles.home}>
      <TabPanes
        active={tab}
        panes={{
          project: () => <ProjectHome focused={tab === 'project'} show={showProjects} />,
          task: () => <TaskHome focused={tab === 'task'} />,
          mySelf: () => <SetUpScreen />,
        }}
      />
      <div className={styles.tabs} role="tablist">
        {tabs.map(({ key, title, size }) => (
          <button key={key} type="button" role="tab" aria-selected={key === tab} onClick={() => setTab(key)}>
            <img
              src={picture(`newUI/${key === 'mySelf' ? 'my' : key}_${key === tab ? 1 : 2}.png`)}
              width={size}
              height={size}
              alt=""
            />
            {title}
          </button>
        ))}
      </div>
    </div>
  );
}
