import { useEffect } from 'react';
import { enterHome } from '../account/finishSignIn.ts';
import { renewSession } from '../common/keepAlive.ts';
import { navigation } from '../common/navigation.ts';

export function StartUpScreen() {
  useEffect(() => {
    checkIsLogin();
  }, []);
  return null;
}

async function checkIsLogin(): Promise<void> {
  const state = await renewSession().catch(error => {
    console.warn('start-up', error);
    return 'lapsed';
  });
  if (state === 'lapsed') navigation.reset('Login');
  else enterHome();
}
