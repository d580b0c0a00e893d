// Replaces damaged files in the browser's HTTP cache, which may return them for as long as a year. The app may not start
// without them, so this script must not depend on other files.

const assets = `${location.origin}/assets/`;
const startScript = document.querySelector('script[type="module"]').src;
const storage = findStorage();
// Without storage, the page could reload again and again.
const isRepaired = !storage || storage.getItem('repairedRelease') === startScript;
let isRepairing = false;

// By default, browsers stop recording after 250 files.
performance.setResourceTimingBufferSize(5000);

/** Returns undefined if the user's settings block storage. */
function findStorage() {
  try {
    return sessionStorage;
  } catch {
    return undefined;
  }
}

async function downloadAgain(file) {
  return (await fetch(file, { cache: 'reload' })).text();
}

/** Downloads the files of this page again, then reloads the page. */
async function repairFiles() {
  if (isRepairing) return;
  isRepairing = true;
  storage?.setItem('repairedRelease', startScript);
  const files = performance.getEntriesByType('resource').map(({ name }) => name);
  try {
    await Promise.all(files.filter((file) => file.startsWith(assets)).map(downloadAgain));
    location.reload();
  } catch {
    isRepairing = false;
    showDamage();
  }
}

/** Repairs the files without asking, but only once. If the server itself has damaged files, the page would never stop reloading. */
function repairFilesOnce() {
  if (isRepaired) showDamage();
  else void repairFiles();
}

function createButton(label, handler) {
  const button = document.createElement('button');
  button.textContent = label;
  button.style.cssText = 'min-height: 44px; margin: 8px 8px 0 0; padding: 0 16px; font: inherit';
  button.addEventListener('click', handler);
  return button;
}

function showDamage() {
  if (document.getElementById('damage')) return;
  const notice = document.createElement('div');
  notice.id = 'damage';
  notice.role = 'alert';
  // The app's style sheets may be missing.
  notice.style.cssText =
    'position: fixed; inset: 0 0 auto; z-index: 10000; padding: 16px; background: #fff; color: #222; font: 16px/1.5 sans-serif; box-shadow: 0 0 16px #0004';
  notice.append(
    'Couldn’t load all files of the app. Check your connection and try again. If this keeps happening, contact your administrator.',
    document.createElement('br'),
    createButton('Try again', repairFiles),
    // The app may be usable without the damaged file.
    createButton('Close', () => notice.remove()),
  );
  document.body.append(notice);
}

// Before the page is loaded, only a damaged script causes this error. After that, the app calls `repairFilesOnce`.
addEventListener('error', ({ error }) => {
  if (error instanceof SyntaxError && document.readyState !== 'complete') repairFilesOnce();
});

/** Repairs an empty entry script, which causes no error. */
addEventListener('load', async () => {
  if (performance.getEntriesByName(startScript)[0]?.decodedBodySize !== 0) return;
  const content = await fetch(startScript, { cache: 'force-cache' }).then(
    (answer) => answer.text(),
    () => '',
  );
  if (content === '') repairFilesOnce();
});

/** Whether the sheet contains the rule that the build adds at the end. Browsers don't report truncated style sheets. */
function isComplete(sheet) {
  try {
    return sheet.cssRules[sheet.cssRules.length - 1]?.selectorText === '#end-of-styles';
  } catch {
    // Browsers deny access to the rules of a file that's missing on the server.
    return true;
  }
}

async function completeStyles({ rel, href, sheet }) {
  if (rel !== 'stylesheet' || !href.startsWith(assets) || isComplete(sheet)) return;
  const complete = new CSSStyleSheet();
  complete.replaceSync(await downloadAgain(href).catch(() => ''));
  for (const { cssText } of complete.cssRules) sheet.insertRule(cssText, sheet.cssRules.length);
  if (!isComplete(complete)) showDamage();
}

for (const link of document.querySelectorAll('link')) void completeStyles(link);
// This event doesn't bubble, and never reaches the window.
document.addEventListener(
  'load',
  ({ target }) => target instanceof HTMLLinkElement && void completeStyles(target),
  true,
);
