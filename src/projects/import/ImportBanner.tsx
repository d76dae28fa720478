import { CircleCheck, CircleX } from 'lucide-react';
import { LongName } from '../../common/widgets/LongName.tsx';
import { rest } from '../../common/widgets/restsAfterChange.ts';
import { Spinner } from '../../common/widgets/Spinner.tsx';
import type { Progress } from './currentImport.ts';
import styles from './ImportBanner.module.css';

const icons = {
  loading: <Spinner size={16} colour="var(--primary)" />,
  success: <CircleCheck color="var(--success)" />,
  error: <CircleX color="var(--danger)" />,
};

/** One line over a list with the name of the file that is imported and its progress. */
export function ImportBanner({ name, message, type, share }: Progress) {
  const sent = share === undefined ? undefined : `${Math.floor(share * 100)}%`;
  return (
    <div ref={movesList} className={styles.banner} data-type={type} role="status">
      <span className={styles.icon}>{icons[type]}</span>
      <span className={styles.name}>
        <LongName room={22}>{name}</LongName>
      </span>
      <span className={styles.message}>{message}</span>
      {sent && <span className={styles.share}>{sent}</span>}
      {sent && <i className={styles.line} style={{ width: sent }} />}
    </div>
  );
}

/** The list below moves when the banner comes and when it goes. Meanwhile it can be scrolled, but no row takes a finger. */
function movesList(banner: HTMLDivElement): () => void {
  const restRows = () => {
    for (const row of banner.nextElementSibling?.querySelectorAll('li, button') ?? []) rest(row);
  };
  restRows();
  return restRows;
}
