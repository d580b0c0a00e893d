/*
 * Checks how both button strips cut down their actions, how the vertical one handles "MORE",
 * nested choices and focus, and how a single button shows its state. The tests mount elements
 * through `show`, read labels or class names from the page, and poll after a change, since the
 * view needn't have updated yet.
 */
import { expect, test, vi } from 'vitest';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import '../card-button-strip/index.ts';
import './index.ts';

const { show } = useElementPage();

/**
 * Makes one action per character, so 'abcd' gives four. The list is frozen, so a strip that sorted
 * or changed it in place would throw.
 */
const actionsOf = (labels: string) => Object.freeze([...labels].map((label) => ({ label })));
const labelsIn = (strip: Element) => [...strip.querySelectorAll('bdi')].map(({ textContent }) => textContent).join(' ');

test.each([
  ['kx-vkm-card-button-strip', 'abcd', 'a b c d'],
  ['kx-vkm-card-button-strip', 'abcdefg', 'a b c'],
  ['kx-vkm-card-button-vertical-strip', 'abcd', 'a b c d'],
  ['kx-vkm-card-button-vertical-strip', 'abcde', 'a b c MORE'],
] as const)('%s with the actions %j shows %s', async (tag, labels, shown) => {
  expect(labelsIn(await show(tag, { items: actionsOf(labels) }))).toBe(shown);
});

test('"MORE" shows all actions, an action shows its choices, and no click reaches the parent element', async () => {
  // As the fifth action it's hidden behind "MORE" at first, and it's the only one with choices.
  const parent = { label: 'e', children: { text: 'Sure?', childActions: actionsOf('yn') } };
  const strip = await show('kx-vkm-card-button-vertical-strip', { items: [...actionsOf('abcd'), parent] });
  const events = collectEvents(strip, 'tapAction');
  const parentListener = vi.fn();
  strip.parentElement?.addEventListener('click', parentListener);
  await press('MORE');
  // The focus goes to the first action that was hidden: a, b and c were visible, so it's 'd'.
  await expect.poll(() => [labelsIn(strip), document.activeElement?.ariaLabel]).toEqual(['a b c d e', 'd']);
  await press('e');
  await expect.poll(() => labelsIn(strip)).toBe('e Sure? y n');
  await press('y');
  await press('a');
  // The tap on 'e' emitted nothing, as it only opened the choices. Its event came with the tap on
  // 'y'.
  expect(events).toEqual([
    ['tapAction', { ...parent, childActionSelected: { label: 'y' } }],
    ['tapAction', { label: 'a' }],
  ]);
  expect(parentListener).not.toHaveBeenCalled();
  // The list was expanded before, so this also checks that new items collapse it again.
  strip.items = actionsOf('vwxyz');
  await expect.poll(() => labelsIn(strip)).toBe('v w x MORE');
});

test('a button with a state looks different when it is selected', async () => {
  const button = await show('kx-vkm-card-button', { text: 'Demo', hasState: true, mode: 'objective' });
  const read = () => [...button.querySelectorAll('span, bdi')].map(({ className }) => className);
  expect(read()).toEqual([
    'button-item-container button-item-container-unselected has-border',
    'button-item-text button-item button-item-text-dark button-item-text-bold',
  ]);
  // Only the two classes for the unselected state go away. The border and the bold text come from
  // `mode` and stay.
  button.selected = true;
  await expect
    .poll(read)
    .toEqual(['button-item-container has-border', 'button-item-text button-item button-item-text-bold']);
});
