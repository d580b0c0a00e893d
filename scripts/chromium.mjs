/*
 * Finds an executable Chromium, Chrome or Edge. CHROMIUM_PATH takes precedence, then come the
 * folders on the PATH, then the fixed macOS locations. If these searches fail on Debian as root,
 * it installs the package under a lock and searches once more.
 */
import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { withLock } from './install.mjs';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome.exe', 'msedge.exe'];
const macPaths = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
];

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function search() {
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .filter(Boolean)
    .flatMap((folder) => names.map((name) => join(folder, name)));
  // Folders keep their PATH order, so an earlier folder wins whatever the program's name. Within a
  // folder, the order of `names` decides.
  return [...onPath, ...macPaths].find(isProgram);
}

/** Returns the path of Chromium. If it's missing, installs it on Debian when running as root. */
export async function findChromium() {
  const chosen = process.env.CHROMIUM_PATH;
  // An empty value counts as unset. A wrong one throws instead of falling back to another browser.
  if (chosen) {
    if (isProgram(chosen)) return chosen;
    throw new Error(`CHROMIUM_PATH isn't an executable file: ${chosen}`);
  }
  const found = search();
  if (found) return found;
  if (existsSync('/etc/debian_version') && process.getuid?.() === 0) {
    await withLock('chromium', () => {
      // Another process may have installed it while this one waited for the lock.
      if (search()) return;
      process.stderr.write('Installing Chromium ...\n');
      const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
      for (const args of [
        ['update', '-qq'],
        ['install', '-y', '-qq', 'chromium'],
      ]) {
        spawnSync('apt-get', args, { env, stdio: ['ignore', 'ignore', 2] });
      }
    });
    const installed = search();
    if (installed) return installed;
  }
  throw new Error('Chromium not found. Install it on the PATH, or set CHROMIUM_PATH to its location.');
}
