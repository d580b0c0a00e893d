/*
 * Checks in a browser that a text area without a row limit follows the height of its text, while
 * the scroll position of its host stays put.
 */
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import 'kxs/kxinputtext';

const page = useTestPage();

it('resizes a long text area without scrolling the page while the user types', async () => {
  Object.assign(page.host.style, { blockSize: '200px', overflow: 'auto' });
  const value = 'A line\n'.repeat(60);
  const element = await page.show('<kx-text-area rows="3" max-rows="-1"></kx-text-area>', { value });
  const area = element.querySelector('textarea');
  if (!area) throw new Error('There is no text area.');
  await expect.poll(() => area.clientHeight).toBeGreaterThan(600);
  area.focus();
  area.setSelectionRange(value.length / 2, value.length / 2);
  const middle = Math.round(page.host.scrollHeight / 2);
  page.host.scrollTop = middle;
  const heightBefore = area.clientHeight;
  const heightChanges = ['insertText', 'insertParagraph', 'delete'].map((command) => {
    document.execCommand(command, false, 'x');
    return Math.sign(area.clientHeight - heightBefore);
  });
  // Each sign compares with the height before the first command: "x" fits into its line (0), the
  // paragraph adds a line (1), and deleting it restores the height (0).
  expect([heightChanges, page.host.scrollTop]).toEqual([[0, 1, 0], middle]);
});
