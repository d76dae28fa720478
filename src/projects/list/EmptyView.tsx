import { picture } from '../../common/picture.ts';
import styles from './EmptyView.module.css';

export function EmptyView() {
  return (
    <div className={styles.empty}>
      <span>暂无数据</span>
      <img src={picture('null.png')} alt="" />
    </div>
  );
}
