/*
 * Clicks selector checkboxes in the browser and checks the resulting key sets. The first test uses
 * a selector alone and reads the keys back from its property. The second one places selectors in
 * the rows of a list view, where both write to one observable.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { AllKeySetImpl, type KeySet, KeySetImpl, KeySetUtils } from 'kxs/kxkeyset';
import 'kxs/kxlistview';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxselector';

const page = useTestPage();

// The last two columns are the keys after the first and the second click on the box for row 2. For
// a set of all keys, the array lists the excluded ones: [] means that everything is selected, [2]
// everything but row 2. With 'all', both arrays are empty, so the checked states tell the steps
// apart.
it.each([
  ['a row in addition to others', 'multiple', new KeySetImpl([1]), [1, 2], [1]],
  ['a row instead of others', 'single', new KeySetImpl([1]), [2], []],
  ['a row that was excluded from all rows', 'multiple', new AllKeySetImpl([2]), [], [2]],
  ['all rows', 'all', new KeySetImpl([1]), [], []],
] as const)('selects and deselects %s', async (_, selectionMode, selectedKeys, selected, deselected) => {
  const element = await page.show('<kx-selector aria-label="Kerrigan"></kx-selector>', {
    selectionMode,
    selectedKeys,
    rowKey: 2,
    indeterminate: true,
  });
  const onEvent = vi.fn();
  element.addEventListener('selectedKeysChanged', onEvent);
  // The mark has to be a direct child of the selector, and it is checked before the state is
  // switched off for the clicks.
  expect(element.querySelector(':scope > .kx-indeterminate')).not.toBeNull();
  element.indeterminate = false;
  const box = page.find('input');
  const states = [box.checked];
  const keys: unknown[] = [];
  for (const _round of [1, 2]) {
    await userEvent.click(box);
    states.push(box.checked);
    keys.push(KeySetUtils.toArray(element.selectedKeys ?? new KeySetImpl()));
  }
  expect(states).toEqual([false, true, false]);
  expect(keys).toEqual([selected, deselected]);
  expect([box.ariaLabel, onEvent.mock.calls[0]?.[0].detail.updatedFrom]).toEqual(['Kerrigan', 'internal']);
});

it('selects the rows of the list around it', async () => {
  const selection = observable<KeySet>(new KeySetImpl());
  const data = new ArrayDataProvider([{ id: 1 }, { id: 2 }], { keyAttributes: 'id' });
  const box =
    '<kx-selector aria-label="Row" selection-mode="multiple" row-key="[[$current.key]]" selected-keys="{{selection}}"></kx-selector>';
  const list = '<kx-list-view aria-label="Rows" data="[[data]]" selection-mode="multiple" selected="{{selection}}">';
  await page.bind(`${list}<template slot="itemTemplate"><li>${box}</li></template></kx-list-view>`, {
    data,
    selection,
  });
  // Pairs the index of the clicked box with the keys expected afterwards. The third step clicks
  // the first box again, which removes key 1 and leaves key 2.
  for (const [index, selected] of [
    [0, [1]],
    [1, [1, 2]],
    [0, [2]],
  ] as const) {
    page.find('input', index).click();
    await page.settle();
    expect(KeySetUtils.toArray(selection.value)).toEqual(selected);
  }
});
