import { Component, type ComponentProps, type ReactNode, Suspense } from 'react';
import { useLive } from '../common/LiveState.ts';
import { navigation } from '../common/navigation.ts';
import type { RouteName } from '../common/routes.ts';
import { HeaderBar } from '../common/widgets/HeaderBar.tsx';
import { LoadFailure } from '../common/widgets/LoadFailure.tsx';
import { LoadingCover } from '../common/widgets/LoadingCover.tsx';
import { LaterScreen } from './LaterScreen.ts';
import { reloadPage } from './reloadPage.ts';
import styles from './ScreenBody.module.css';
import { screens } from './screens.tsx';

/** What stands below a screen's header. When it fails, the other screens of the stack stay as they are. */
export function ScreenBody({ name }: { name: RouteName }) {
  const { Screen } = screens[name];
  return (
    <div className={styles.body}>
      <FailureBorder name={name}>
        <Suspense>
          {Screen instanceof LaterScreen ? <Loaded name={name} screen={Screen} /> : <Screen />}
        </Suspense>
      </FailureBorder>
    </div>
  );
}

function Loaded({ name, screen }: { name: RouteName; screen: LaterScreen }) {
  const { Screen, failed } = useLive(screen);
  if (Screen) return <Screen />;
  if (failed) return <Failure name={name} reason="加载失败，请检查网络" retry={() => loadAgain(screen)} />;
  return (
    <>
      <LoadingCover />
      <WayBack name={name} />
    </>
  );
}

/** Some screens draw their own header. Until it is there, and when they fail, this stands in its place. */
function WayBack({ name }: { name: RouteName }) {
  const isLacking = !screens[name].header && navigation.canGoBack;
  return isLacking && <HeaderBar title="" goBack={() => navigation.goBack()} />;
}

type FailureProps = ComponentProps<typeof LoadFailure> & { name: RouteName };

function Failure({ name, ...failure }: FailureProps) {
  return (
    <>
      <WayBack name={name} />
      <LoadFailure {...failure} />
    </>
  );
}

async function loadAgain(screen: LaterScreen): Promise<void> {
  await screen.load();
  // A new release has replaced the script. Only a reloaded page knows the new one.
  if (screen.state.failed) await reloadPage();
}

type BorderProps = { name: RouteName; children: ReactNode };

class FailureBorder extends Component<BorderProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override render() {
    const { name, children } = this.props;
    if (!this.state.failed) return children;
    return <Failure name={name} reason="页面出错了，请重新加载" retry={reloadPage} />;
  }
}
