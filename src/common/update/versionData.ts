import { LiveState } from '../LiveState.ts';
import type { AppMarket } from './appMarkets.ts';

type VersionData = {
  versionModalVisible: boolean;
  versionUpdateInfo: string;
  versionUpdateCode: string;
  versionUpdateLink: string;
  versionCompare: '' | 'main' | 'second';
  storeList: AppMarket[];
  currentVersion: string;
};

/** The installed version of the app and the newer one that is offered. */
class VersionOffer extends LiveState<VersionData> {
  constructor() {
    super({
      versionModalVisible: false,
      versionUpdateInfo: '',
      versionUpdateCode: '',
      versionUpdateLink: '',
      versionCompare: '',
      storeList: [],
      currentVersion: '',
    });
  }

  setVersionData(changed: Partial<VersionData>): void {
    this.set(changed);
  }
}

export const versionData = new VersionOffer();
