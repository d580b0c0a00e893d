/*
 * Runs clicks and initial selections through a real handler with minimal items. The items record
 * what the handler tells them, so the tests can check that its list of IDs and the state of the
 * items agree. IDs without a matching item appear only in the handler's list.
 */
import { expect, it } from 'vitest';
import { type Peer, SelectionHandler } from '../../ids/kxplx-toolkit.ts';

class Item implements Peer {
  readonly #id: unknown;
  readonly #isSelectable: boolean;
  #isSelected = false;

  constructor(id: unknown, isSelectable = true) {
    this.#id = id;
    this.#isSelectable = isSelectable;
  }

  getId(): unknown {
    return this.#id;
  }

  isSelectable(): boolean {
    return this.#isSelectable;
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    this.#isSelected = isSelected;
  }
}

type Click = [item: string | undefined, isAdding: boolean, hasChanged: boolean, selected: string[]];

// The clicks of a mode share one handler, so each row starts from the selection that the previous
// row left. An undefined item stands for a click outside all items.
it.each<['s' | 'm', Click[]]>([
  [
    's',
    [
      ['a', false, true, ['a']],
      ['b', false, true, ['b']],
      ['b', false, false, ['b']],
      ['b', true, true, []],
      ['a', true, true, ['a']],
      [undefined, false, true, []],
      [undefined, false, false, []],
    ],
  ],
  [
    'm',
    [
      ['a', true, true, ['a']],
      ['b', true, true, ['a', 'b']],
      [undefined, true, false, ['a', 'b']],
      ['b', false, false, ['a', 'b']],
      ['a', true, true, ['b']],
      ['c', false, true, ['c']],
      ['fixed', false, true, []],
    ],
  ],
])('handles clicks in selection mode "%s"', (type, clicks) => {
  const handler = new SelectionHandler(type);
  const items = new Map(['a', 'b', 'c', 'fixed'].map((id) => [id, new Item(id, id !== 'fixed')]));
  for (const [id, isAdding, hasChanged, selected] of clicks) {
    expect(handler.processClick(id === undefined ? undefined : items.get(id), isAdding)).toBe(hasChanged);
    expect(handler.getSelectedIds()).toEqual(selected);
    // This list follows the order of the map, the handler's list the order of selection. Rows must
    // therefore select "a" before "b" to satisfy both checks.
    expect([...items.values()].filter((item) => item.isSelected()).map((item) => item.getId())).toEqual(selected);
  }
});

it('selects only one item, even if the application passes several', () => {
  const handler = new SelectionHandler('s');
  const items = ['a', 'b'].map((id) => new Item(id));
  // The order of the IDs decides, not that of the items: "b" wins although "a" comes first among
  // the items.
  handler.processInitialSelections(['b', 'a'], items);
  expect([handler.getSelectedIds(), items.map((item) => item.isSelected())]).toEqual([['b'], [false, true]]);
});

it("keeps the application's selection of items that aren't drawn", () => {
  const handler = new SelectionHandler('m');
  const [y, w, v] = [new Item({ key: 'y' }), new Item('w'), new Item('v')];
  handler.processInitialSelections(['x', { key: 'y' }, 'z'], [w, y, v]);
  // The ID of "y" is an equal but separate object, so it must be matched by content. Selected
  // items come first, then the IDs without an item, which is why "w" later lands before "x".
  expect(handler.getSelectedIds()).toEqual([{ key: 'y' }, 'x', 'z']);
  handler.processClick(w, true);
  expect(handler.getSelectedIds()).toEqual([{ key: 'y' }, 'w', 'x', 'z']);
  // A click without adding also drops the IDs that have no item.
  handler.processClick(v, false);
  expect(handler.getSelectedIds()).toEqual(['v']);
});
