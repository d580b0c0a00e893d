/*
 * Passes the platform's pause, resume and URL events to at most one handler each. The setters of
 * AppHandler keep the handlers in the current runtime's AppEvents, whose constructor subscribes to
 * the platform. An event without a handler is dropped, not kept for a handler that is set later.
 */
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { isOnDevice } from './device.ts';

type UrlHandler = (url: string) => unknown;

/** Handles the app's switches to the background and back, and URLs that open it. Browsers don't report these events. */
class AppEvents {
  onPause: (() => void) | undefined;
  onResume: (() => void) | undefined;
  onOpenUrl: UrlHandler | undefined;

  constructor({ platform, ended }: Runtime) {
    if (!isOnDevice()) return;
    const removers = [
      platform.appLife.on('activeChange', ({ active }) => this.changeState(active)),
      platform.appLife.on('urlOpen', ({ url }) => void this.openUrl(url)),
    ];
    // Ties the subscriptions to the runtime, so that a later event doesn't reach the handlers of a
    // runtime that has ended.
    ended.addEventListener('abort', () => {
      for (const remove of removers) remove();
    });
  }

  changeState(active: boolean): void {
    if (active) this.onResume?.();
    else this.onPause?.();
  }

  async openUrl(url: string): Promise<void> {
    try {
      // Awaited inside the try so that a handler's rejected promise is logged too. The
      // subscription ignores the returned promise, so nothing else would catch it.
      await this.onOpenUrl?.(url);
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to open a URL: ', error);
    }
  }
}

const events = () => Runtime.current.get(AppEvents);

/** Each handler replaces the previous one. */
export const AppHandler = {
  setOnPause(handler: () => void): void {
    events().onPause = handler;
  },
  setOnResume(handler: () => void): void {
    events().onResume = handler;
  },
  setOnOpenUrl(handler: UrlHandler): void {
    events().onOpenUrl = handler;
  },
  appStateChangeHandler: (state: { readonly isActive: boolean }): void => events().changeState(state.isActive),
  openAppWithUrl: (event: { readonly url: string }): Promise<void> => events().openUrl(event.url),
};
