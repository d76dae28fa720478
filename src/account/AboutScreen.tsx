import { ChevronRight } from 'lucide-react';
import { version } from '../../package.json';
import { navigation } from '../common/navigation.ts';
import { picture } from '../common/picture.ts';
import styles from './AboutScreen.module.css';

const go = (route: 'UserAgreement' | 'PrivacyAgreement') => navigation.navigate(route);

export function AboutScreen() {
  return (
    <div className={styles.page}>
      <img src={picture('logo.svg')} width={100} height={100} alt="" />
      <h2>Volmera</h2>
      <span className={styles.version}>V {version}</span>
      <div className={styles.rows}>
        <button type="button" onClick={() => go('UserAgreement')}>
          用户协议
          <ChevronRight />
        </button>
        <button type="button" onClick={() => go('PrivacyAgreement')}>
          隐私政策
          <ChevronRight />
        </button>
      </div>
      <footer>© 2026 Volmera运营方 · 备案号见网站首页</footer>
    </div>
  );
}
