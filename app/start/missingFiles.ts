import type { Runtime } from 'vkcore';
import { showConfirm, showMessage } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/navigation.ts';
import { type MissingScreen, reasonOf, reportMissingScreen, VkRouter } from '../shell/router.ts';

// `app/public/repair.js` defines these functions.
declare global {
  /** Downloads the files of this page again, then reloads the page. */
  function repairFiles(): Promise<void>;
  /** Repairs the files without asking the user. If that didn't help before, shows a message instead. */
  function repairFilesOnce(): void;
}

const isAtLogin = () => VkRouter.getInstance().getCurrentStateName() === 'login';

/** Informs users why a screen, or anything else that they wanted to open, doesn't load. */
export function alertOnMissingFiles(runtime: Runtime): void {
  const { ended } = runtime;
  let isShowingMessage = false;
  const showDialog = async (reason: MissingScreen) => {
    // If a screen's file is missing, both the browser and the router report it.
    if (isShowingMessage) return;
    isShowingMessage = true;
    const isReplaced = reason !== 'unbuilt' && (await isReleaseReplaced());
    isShowingMessage = false;
    if (ended.aborted) return;
    if (isReplaced) return offerNewRelease(ended);
    if (reason === 'damaged') return offerRepair(ended);
    const message = say(`navigation.${reason}`);
    showMessage({ message, type: 'MESSAGE_TYPE_INFO', autoTimeout: 5000 });
  };
  const report = (reason: MissingScreen) => {
    // At the login, the dialogs may not be loaded yet. Reloading the login loses no work.
    if (reason === 'damaged' && isAtLogin()) repairFilesOnce();
    else void showDialog(reason);
  };
  runtime.provide(reportMissingScreen, report);
  let isCheckingLogin = false;
  const checkLogin = async () => {
    if (isCheckingLogin) return;
    isCheckingLogin = true;
    const isReplaced = await isReleaseReplaced();
    isCheckingLogin = false;
    if (isReplaced && isAtLogin() && !ended.aborted) repairFilesOnce();
  };
  const onPreloadError = ({ payload }: VitePreloadErrorEvent) => {
    const reason = reasonOf(payload);
    // The login loads the next files while the user is typing. It can't sign in users without them.
    if (isAtLogin() && reason !== 'damaged') void checkLogin();
    // Files that the app loads on its own are no reason to interrupt the user.
    else if (isAtLogin() || navigator.userActivation.isActive) report(reason);
  };
  addEventListener('vite:preloadError', onPreloadError, { signal: ended });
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

/** Waits until the alert's history entry is removed, because going back would cancel a reload that has already begun. */
async function waitForAlertToClose(): Promise<void> {
  await Promise.race([
    new Promise((resolve) => addEventListener('popstate', resolve, { once: true })),
    new Promise((resolve) => setTimeout(resolve, 1000)),
  ]);
}

/** Asks the user before a reload, since they have to sign in again after it. */
function offerReload(title: string, message: string, label: string, reload: () => void, until: AbortSignal): void {
  showConfirm({
    title,
    message,
    items: [
      { id: 'load', label },
      { id: 'later', label: say('navigation.LATER') },
    ],
    callback: (answer) => {
      if (answer?.id === 'load') void waitForAlertToClose().then(reload);
    },
    until,
  });
}

function offerNewRelease(until: AbortSignal): void {
  const [title, message] = [say('navigation.OUTDATED_TITLE'), say('navigation.OUTDATED')];
  offerReload(title, message, say('navigation.LOAD'), () => location.reload(), until);
}

function offerRepair(until: AbortSignal): void {
  const [title, message] = [say('navigation.DAMAGED_TITLE'), say('navigation.DAMAGED')];
  offerReload(title, message, say('navigation.RELOAD'), () => void repairFiles(), until);
}
