import { gzipSync } from 'node:zlib';
import { type Phone, slowDown, turnOff, turnOn } from './builtApp.ts';
import { measure } from './harness.ts';

const turnOnSlow = async () => slowDown(await turnOn());

async function openLogin({ page }: Phone): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Accept' }).waitFor();
}

/** Names what the page had asked for when the login stood there. Further parts follow, and nobody waits for those. */
function noteFilesOfLogin(): void {
  const observer = new MutationObserver(() => {
    if (!document.querySelector('.login')) return;
    observer.disconnect();
    performance.mark('login', { detail: performance.getEntriesByType('resource').map(({ name }) => name) });
  });
  observer.observe(document, { childList: true, subtree: true });
}

async function sizeOfLogin(): Promise<number> {
  const phone = await turnOnSlow();
  const { page } = phone;
  try {
    await page.addInitScript(noteFilesOfLogin);
    await openLogin(phone);
    const files: string[] = await page.evaluate(() => {
      const [mark] = performance.getEntriesByName('login');
      return mark instanceof PerformanceMark ? mark.detail : [];
    });
    const bodies = await Promise.all(files.map(async (file) => (await page.request.get(file)).body()));
    return bodies.reduce((sum, body) => sum + Math.min(body.length, gzipSync(body).length), 0);
  } finally {
    await turnOff(phone);
  }
}

console.error(`The login needs ${Math.round((await sizeOfLogin()) / 1024)} KB, compressed. The aim is 200 KB.`);

// Against a page of one line. On an idle machine, the aim of 1.5 s is some 12 times that.
measure({
  name: 'start/login on a slow phone',
  rounds: 5,
  goal: 12,
  prepare: turnOnSlow,
  work: openLogin,
  baseline: ({ page }) => page.goto('/signed-in.html'),
  cleanUp: turnOff,
});
