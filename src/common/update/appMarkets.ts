import { isAppInstalled, openApp } from '../../platform/apps.ts';

export type AppMarket = { packageName: string; appName: string; name: string };

const appMarkets: readonly AppMarket[] = [
  { packageName: 'com.huawei.appmarket', appName: '华为应用商店', name: 'huawei' },
  { packageName: 'com.xiaomi.market', appName: '小米应用商店', name: 'xiaomi' },
  { packageName: 'com.oppo.market', appName: 'OPPO应用商店', name: 'oppq' },
  { packageName: 'com.bbk.appstore', appName: 'VIVO应用商店', name: 'vivo' },
  { packageName: 'com.tencent.android.qqdownloader', appName: '腾讯应用宝', name: 'tencent' },
  { packageName: 'com.baidu.appsearch', appName: '百度手机助手', name: 'baidu' },
  { packageName: 'com.qihoo.appstore', appName: '360手机助手', name: 'qihoo' },
];

/**
 * Hands over the markets that are on this phone. Nothing asks for them as long as no market carries the app: who publishes
 * it there puts them into `versionData.storeList`, and the update prompt offers them.
 */
export async function getStoreList(callback: (installed: AppMarket[]) => void): Promise<void> {
  const found = await Promise.all(appMarkets.map(({ packageName }) => isAppInstalled(packageName)));
  callback(appMarkets.filter((_, i) => found[i]));
}

export function openMarket(appName: string): void {
  for (const market of appMarkets) if (market.appName === appName) openApp(market.packageName);
}
