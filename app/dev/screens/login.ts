/*
 * Runs the login screen on a phone platform and shows what follows it. The core starts with the
 * phone before the login appears. `loginComplete` then replaces the login with a set of actions,
 * and `logoutComplete` brings up a new login. `end` holds the cleanup of the latest login, and
 * closing the piece gives the core its previous platform back.
 */
import { Runtime, services, startCore } from 'vkcore';
import { LoginService } from '../../auth/loginService.ts';
import { showLogin } from '../../screens/login/index.ts';
import { Constants } from '../../vocabulary/index.ts';
import { actionsWithLog } from '../actions.ts';
import { addDialogs } from '../addDialogs.ts';
import { make } from '../make.ts';
import { createPhone } from '../phone.ts';
import type { Piece } from '../piece.ts';
import './login.css';

/** Describes the authentication method, without the credentials. */
async function describeSignIn(): Promise<string> {
  // Keeps the first word of the header, so "Basic abc" is shown as "Basic". Without the header the
  // text says "nothing".
  const { Authorization = 'nothing' } = await LoginService.getInstance().getHeaders();
  return `Requests carry: ${Authorization.split(' ', 1)}`;
}

export const piece: Piece = {
  title: 'Login on a phone',
  render(host) {
    // Read before `startCore` replaces it, for the cleanup.
    const previousPlatform = Runtime.current.platform;
    const page = make('div', { id: 'globalBody', className: 'workbench-login' });
    host.append(page);
    let end: (() => void) | undefined;
    const login = () => {
      const endLogin = showLogin(page);
      const removeDialogs = addDialogs(page);
      end = () => {
        removeDialogs();
        endLogin();
      };
    };
    // One signal removes both listeners and also tells the pending `createPhone` that the piece
    // has ended.
    const listeners = new AbortController();
    void createPhone().then((phone) => {
      // The piece may be closed before the phone is ready. Without this check, the phone would
      // take over the core after the previous platform was restored.
      if (listeners.signal.aborted) return;
      startCore(phone);
      login();
    });
    const showSignedIn = async () => {
      end?.();
      page.replaceChildren(
        make('h3', {}, await describeSignIn()),
        actionsWithLog({
          'Simulate a rejected sign-in': async () => {
            await LoginService.getInstance().handleAuthenticationException();
            return describeSignIn();
          },
          'Use OAuth next time': () =>
            services.UserPreferencesProvider.getInstance().setPreference(Constants.OAUTH_PROFILE_OPTION, 'Y'),
          'Sign out': () => LoginService.getInstance().logout(true),
        }),
      );
    };
    page.addEventListener('loginComplete', showSignedIn, { signal: listeners.signal });
    page.addEventListener(
      'logoutComplete',
      () => {
        page.replaceChildren();
        login();
      },
      { signal: listeners.signal },
    );
    return () => {
      listeners.abort();
      end?.();
      startCore(previousPlatform);
    };
  },
};
