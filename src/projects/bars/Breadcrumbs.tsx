import { Fragment, type ReactNode, useEffect, useRef } from 'react';
import { LongName } from '../../common/widgets/LongName.tsx';
import styles from './Breadcrumbs.module.css';

type Props<Folder> = {
  /** The root crumb. */
  projectName: string;
  gotoIndex: () => void;
  /** The opened folders, the outermost first. */
  folders: readonly Folder[];
  titleOf: (folder: Folder) => string;
  titleOnPress: (folder: Folder) => void;
  /** Stands at the right end. */
  children?: ReactNode;
};

/** The way to the open folder; each step of it can be pressed. */
export function Breadcrumbs<Folder extends { id: string | number }>(props: Props<Folder>) {
  const { projectName, gotoIndex, folders, titleOf, titleOnPress, children } = props;
  const strip = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another way, another end of it
  useEffect(() => {
    const timer = setTimeout(() => strip.current?.scrollTo({ left: 1e6, behavior: 'smooth' }), 100);
    return () => clearTimeout(timer);
  }, [folders.length]);
  /** The last step of the way is where the user is. */
  function goBack(go: () => void, folder?: Folder) {
    if (folder !== folders.at(-1)) go();
  }
  return (
    <nav className={styles.bar}>
      <div ref={strip} className={styles.strip}>
        <button type="button" onClick={() => goBack(gotoIndex)}>
          <LongName room={30}>{projectName}</LongName>
        </button>
        {folders.map(folder => (
          <Fragment key={folder.id}>
            <i>/</i>
            <button type="button" onClick={() => goBack(() => titleOnPress(folder), folder)}>
              <LongName room={30}>{titleOf(folder)}</LongName>
            </button>
          </Fragment>
        ))}
      </div>
      {children && <div className={styles.end}>{children}</div>}
    </nav>
  );
}
