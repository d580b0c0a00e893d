/*
 * Checks the indexer in a real browser against a model whose `setSection` is a mock. The setup
 * function puts an indexer of a given height on the page, and returns a function that joins all
 * sections reported so far, so that a whole series of jumps can be compared with one string.
 */
import { getWidget } from 'kxs/kxcomponentcore';
import { Indexer, type IndexerSection } from 'kxs/kxindexer';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];

async function show(height: number) {
  const setSection = vi.fn<(section: IndexerSection) => void>();
  const data = {
    SECTION_OTHERS: 'others',
    getIndexableSections: () => letters,
    // Section A has no entries, which is why its description ends with "No items" below.
    getMissingSections: () => ['A'],
    setSection,
  };
  const indexer = document.createElement('kx-indexer');
  indexer.ariaLabel = 'Names';
  indexer.style.height = `${height}px`;
  page.host.append(indexer);
  indexer.data = data;
  await page.settle();
  const strip = page.find('.kx-indexer');
  const sections = () => setSection.mock.calls.map(([section]) => section).join('');
  return { indexer, strip, sections };
}

it('jumps to sections by click and by keyboard, and announces the current one', async () => {
  const { indexer, strip, sections } = await show(600);
  // The strip has 26 letters and the item for other entries.
  expect([strip.childElementCount, indexer.className.includes('abbr')]).toEqual([27, false]);
  expect(strip.ariaValueText).toBe('A. No items');
  await userEvent.click(page.find('li', 2));
  expect([sections(), strip.ariaValueText, strip.ariaValueNow]).toEqual(['C', 'C', '2']);
  strip.focus();
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Home}{End}');
  // The first C comes from the click. The keys then lead to D, back to C, to A and to the last
  // item.
  expect([sections(), strip.ariaValueText]).toEqual(['CDCAothers', 'Others']);
});

it('combines sections if there is no room for all, and lets a finger reach each of them', async () => {
  const { indexer, strip, sections } = await show(190);
  expect([strip.childElementCount, indexer.className.includes('abbr')]).toEqual([15, true]);
  const item = (section: string) => getWidget(strip, Indexer)?.getNodeBySubId({ subId: 'kx-indexer-section', section });
  // The second item is a separator that stands for B, C and D, so looking for C returns it.
  expect(item('C')).toBe(strip.children[1]);
  const { left, top } = page.find('li').getBoundingClientRect();
  const separatorBounds = page.find('li', 1).getBoundingClientRect();
  const move = (type: string, clientY: number) => {
    // All events go to the first item, as with a finger that stays down, so only their coordinates
    // can tell the section.
    const init = { clientX: left + 9, clientY, isPrimary: true, pointerType: 'touch', bubbles: true };
    page.find('li').dispatchEvent(new PointerEvent(type, init));
  };
  move('pointerdown', top + 2);
  for (const y of [
    separatorBounds.top - 2,
    separatorBounds.top + 0.5,
    separatorBounds.top + 1,
    separatorBounds.top + 1.5,
    separatorBounds.top + 2,
    separatorBounds.bottom + 3,
  ])
    move('pointermove', y);
  move('pointerup', separatorBounds.bottom + 3);
  // Eight events lead to five calls, because moving within the same section doesn't report it
  // again.
  expect([sections(), strip.ariaValueText]).toEqual(['ABCDE', 'E']);
});

it('keeps the current section when its height shrinks, and is hidden without sections', async () => {
  const { indexer, strip } = await show(600);
  await userEvent.click(page.find('li', 2));
  indexer.style.height = '190px';
  // The resize is noticed with a delay, so the text is polled. C is now part of the separator.
  await expect.poll(() => strip.ariaValueText).toBe('Between B and D');
  indexer.data = { SECTION_OTHERS: 'others', getIndexableSections: () => [], setSection: () => {} };
  expect(strip.checkVisibility()).toBe(false);
  indexer.data = { SECTION_OTHERS: 'others', getIndexableSections: () => ['ا'], setSection: () => {} };
  expect([strip.checkVisibility(), strip.ariaValueText]).toEqual([true, 'ا']);
});
