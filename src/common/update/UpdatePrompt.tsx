import { useEffect, useState } from 'react';
import { useLive } from '../LiveState.ts';
import { useBusEvent } from '../useBusEvent.ts';
import { openMarket } from './appMarkets.ts';
import { getVersion } from './checkVersion.ts';
import { VersionModal } from './VersionModal.tsx';
import { versionData } from './versionData.ts';

/** Asks for a newer version of the app when the screen around it opens, and offers what it finds. */
export function UpdatePrompt() {
  const offer = useLive(versionData);
  const [visible, setVisible] = useState(false);
  useBusEvent('closeVersionModal', () => setVisible(false));
  useEffect(() => {
    getVersion().then(found => setVisible(found !== -1));
  }, []);
  return (
    <VersionModal
      visible={visible}
      code={offer.versionUpdateCode}
      info={offer.versionUpdateInfo}
      compare={offer.versionCompare}
      storeList={offer.storeList}
      openMarket={openMarket}
    />
  );
}
