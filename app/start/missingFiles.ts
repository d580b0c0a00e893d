import type { Runtime } from 'vkcore';
import { showConfirm, showMessage } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/navigation.ts';
import { type MissingScreen, reportMissingScreen, VkRouter } from '../shell/router.ts';

/** Tells users why a screen, or anything else that they wanted to open, does not come. */
export function alertOnMissingFiles(runtime: Runtime): void {
  const { ended } = runtime;
  let isTelling = false;
  const tell = async (reason: MissingScreen) => {
    // The file of a screen is missed by the browser and by the router.
    if (isTelling) return;
    isTelling = true;
    const isReplaced = reason === 'unloaded' && (await isReleaseReplaced());
    isTelling = false;
    if (ended.aborted) return;
    if (isReplaced) return offerNewRelease(ended);
    const message = say(`navigation.${reason}`);
    showMessage({ message, type: 'MESSAGE_TYPE_INFO', autoTimeout: 5000 });
  };
  runtime.fill(reportMissingScreen, (reason) => void tell(reason));
  // What the app loads by itself is no reason to interrupt anybody. That is all at the login, which loads the home screen while
  // the user still writes.
  const isWanted = () => navigator.userActivation.isActive && VkRouter.getInstance().getCurrentStateName() !== 'login';
  const tellUser = () => void (isWanted() && tell('unloaded'));
  addEventListener('vite:preloadError', tellUser, { signal: ended });
}

/** Whether the server answers, and has another release than this page is of. What the page still needs may be gone there. */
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

/** The alert's step in the browser's history is taken back as it closes, which would call off a load that has begun. */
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
