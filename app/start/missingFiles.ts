import type { Runtime } from 'vkcore';
import { showConfirm, showMessage } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/navigation.ts';
import { type MissingScreen, reportMissingScreen, VkRouter } from '../shell/router.ts';

/** Informs users why a screen, or anything else that they wanted to open, doesn't load. */
export function alertOnMissingFiles(runtime: Runtime): void {
  const { ended } = runtime;
  let isShowingMessage = false;
  const showDialog = async (reason: MissingScreen) => {
    // If a screen's file is missing, both the browser and the router report it.
    if (isShowingMessage) return;
    isShowingMessage = true;
    const isReplaced = reason === 'unloaded' && (await isReleaseReplaced());
    isShowingMessage = false;
    if (ended.aborted) return;
    if (isReplaced) return offerNewRelease(ended);
    const message = say(`navigation.${reason}`);
    showMessage({ message, type: 'MESSAGE_TYPE_INFO', autoTimeout: 5000 });
  };
  runtime.provide(reportMissingScreen, (reason) => void showDialog(reason));
  // Files that the app loads on its own are no reason to interrupt the user. At the login, that is all of them, because
  // the app preloads the home screen while the user is typing.
  const isWanted = () => navigator.userActivation.isActive && VkRouter.getInstance().getCurrentStateName() !== 'login';
  const informUser = () => void (isWanted() && showDialog('unloaded'));
  addEventListener('vite:preloadError', informUser, { signal: ended });
}

/**
 * Whether the server has another release than the one that this page belongs to. Files that the page still needs may no
 * longer exist there.
 */
async function isReleaseReplaced(): Promise<boolean> {
  const script = document.querySelector('script[type="module"][src]')?.getAttribute('src');
  if (!script) return false;
  try {
    const startPage = await fetch('/', { cache: 'no-store' });
    return startPage.ok && !(await startPage.text()).includes(script);
  } catch {
    return false;
  }
}

/**
 * Waits until the alert's history entry is removed, because going back would cancel a reload that has already begun.
 */
async function reload(): Promise<void> {
  await Promise.race([
    new Promise((resolve) => addEventListener('popstate', resolve, { once: true })),
    new Promise((resolve) => setTimeout(resolve, 1000)),
  ]);
  location.reload();
}

function offerNewRelease(until: AbortSignal): void {
  showConfirm({
    title: say('navigation.OUTDATED_TITLE'),
    message: say('navigation.OUTDATED'),
    items: [
      { id: 'load', label: say('navigation.LOAD') },
      { id: 'later', label: say('navigation.LATER') },
    ],
    callback: (answer) => {
      if (answer?.id === 'load') void reload();
    },
    until,
  });
}
