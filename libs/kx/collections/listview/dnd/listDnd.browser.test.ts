/*
 * Drives row dragging and cut-and-paste in a real browser and checks where rows would land and
 * what the application is told. A typical test shows a list, records its reorder events, moves a
 * simulated finger, and compares the visible rows and the recorded orders with the expected ones.
 * The list reports a reorder but leaves the data alone, so rows stay in their old order unless a
 * test changes the data itself. Data changes and redraws need a wait for the page to settle before
 * rows are read again, while the gap can be checked right after a move.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { createWidget } from 'kxs/kxcomponentcore';
import { DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { KeySetImpl } from 'kxs/kxkeyset';
import { ListView } from 'kxs/kxlistview';
import type { DropDetail } from 'kxs/kxlistviewdnd';
import { Logger } from 'kxs/kxlogger';
import 'kxs/kxmenu';
import { observableArray } from 'kxs/kxobservable';
import { putFingerDown, useTestPage } from 'kxs/kxtestpage';
import { ThemeUtils } from 'kxs/kxthemeutils';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const { settle } = page;

// Undoes the spies on the theme and the logger, so that later tests get the real functions. Fake
// timers aren't covered by this, which is why the tests that use them restore real ones
// themselves.
afterEach(() => vi.restoreAllMocks());

type List = HTMLElementTagNameMap['kx-list-view'];

const towns = ['Cork', 'Dingle', 'Galway', 'Kerry', 'Mallow'];
const reordering = { reorder: { items: 'enabled' } } as const;

/**
 * The handle has no text, so the text of a row is exactly its ID. The helpers rely on this when
 * they look up rows and compare texts with town names.
 */
const renderer = ({ data, parentElement }: { data: unknown; parentElement: HTMLElement }) => {
  const handle = Object.assign(document.createElement('b'), { className: 'kx-listview-drag-handle' });
  parentElement.append(Object(data).id, handle);
};

/**
 * The given properties come last and replace the defaults as a whole. A test that passes its own
 * data can therefore leave the IDs empty, and one that passes its own "dnd" loses reordering
 * unless it spreads it in again.
 */
async function show(ids: readonly string[], properties: Partial<List> = {}): Promise<List> {
  const rows = ids.map((id) => ({ id }));
  const list = document.createElement('kx-list-view');
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  Object.assign(list, { data, item: { renderer }, dnd: reordering, ...properties });
  page.host.append(list);
  await settle();
  return list;
}

/**
 * Searches the list anew on each call, so it also finds the new element after a redraw. Hidden
 * rows are included, such as the one being dragged. The result should not be kept across a redraw.
 */
const itemIn = (list: List, text: string): HTMLElement => {
  const item = [...list.querySelectorAll<HTMLElement>('li')].find((each) => each.textContent.startsWith(text));
  if (!item) throw new Error(`There is no item ${text}`);
  return item;
};
const handleIn = (list: List, text: string) => itemIn(list, text).querySelector('b') ?? list;
const textsOf = (elements: Iterable<Element>) => Array.from(elements, ({ textContent }) => textContent);
/** Returns the texts of the visible rows, with "…" where a drop would land. */
const visibleRowsOf = (list: List) =>
  [...list.querySelectorAll('li')].filter((each) => each.checkVisibility()).map((each) => each.textContent || '…');

/**
 * Returns an array that keeps growing while the test runs. Texts are read when the event fires, so
 * later redraws can't change an entry. Dropping Cork above Galway adds ['Cork', 'before',
 * 'Galway'].
 */
function recordOrders(list: List) {
  const orders: unknown[] = [];
  list.addEventListener('kxReorder', (event) => {
    if (!(event instanceof CustomEvent)) return;
    const { items, position, reference } = event.detail;
    orders.push([...textsOf(items), position, reference.textContent]);
  });
  return orders;
}

/** Drags a row by its handle to another element. */
function drag(list: List, text: string, ...to: readonly [element: Element, x?: number, y?: number]) {
  // The first move stays on the pressed row, which starts the drag before the finger reaches the
  // target. Coordinates are fractions of the element's size, so 0.5 and 0.9 mean the middle of the
  // row near its bottom. The caller has to lift or cancel the returned finger.
  const finger = putFingerDown(handleIn(list, text));
  finger.move(itemIn(list, text), 0.5, 0.9);
  finger.move(...to);
  return finger;
}

describe('a dragged row', () => {
  it('leaves a gap, which moves to where the row would land', async () => {
    const list = await show(towns);
    const orders = recordOrders(list);
    const finger = putFingerDown(handleIn(list, 'Cork'));
    finger.move(itemIn(list, 'Cork'), 0.4, 0.9);
    // The dragged row is hidden and the gap takes its place. No drop place is stored at this
    // point, so letting go here would not reorder anything.
    expect(visibleRowsOf(list)).toEqual(['…', 'Dingle', 'Galway', 'Kerry', 'Mallow']);
    // At 0.8 the finger is nearer to the bottom of Galway, so the gap goes below it. At 0.2 in the
    // next move, it is nearer to the top and the gap goes above.
    finger.move(itemIn(list, 'Galway'), 0.5, 0.8);
    expect(visibleRowsOf(list)).toEqual(['Dingle', 'Galway', '…', 'Kerry', 'Mallow']);
    finger.move(itemIn(list, 'Galway'), 0.5, 0.2);
    expect(visibleRowsOf(list)).toEqual(['Dingle', '…', 'Galway', 'Kerry', 'Mallow']);
    finger.lift();
    await settle();
    // The rows are back in their original order because nothing here applies the reorder to the
    // data. The dragged row has become the current item.
    expect([orders, visibleRowsOf(list), list.currentItem]).toEqual([[['Cork', 'before', 'Galway']], towns, 'Cork']);
    expect(document.querySelector('.kx-listview-drag-image')).toBeNull();
  });

  it('returns to its place when it is dropped elsewhere', async () => {
    const list = await show(towns);
    const orders = recordOrders(list);
    const elsewhere = document.createElement('hr');
    page.host.append(elsewhere);
    // Goes over another row first, so that there is a gap that has to disappear when the finger
    // leaves the list.
    const finger = drag(list, 'Kerry', itemIn(list, 'Dingle'));
    finger.move(elsewhere);
    finger.lift();
    expect([orders, visibleRowsOf(list), list.querySelector('.kx-drop, .kx-valid-drop')]).toEqual([[], towns, null]);
  });

  it('can be the top row of the scroll position again after the drag', async () => {
    const list = await show(towns);
    const finger = drag(list, 'Cork', itemIn(list, 'Kerry'));
    // Reports the position while the row is hidden.
    list.dispatchEvent(new Event('scroll'));
    // The position is reported with a delay, so the test has to wait for it. Lifting the finger
    // earlier would show the row again before the hidden state was reported.
    await vi.waitFor(() => expect(list.scrollPosition?.offsetY).not.toBe(0));
    finger.lift();
    await vi.waitFor(() => expect(list.scrollPosition).toMatchObject({ key: 'Cork', offsetY: 0 }));
  });

  it('can still be dropped after all rows were redrawn, but not after it was removed from the data', async () => {
    const rows = observableArray(towns.map((id) => ({ id })));
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const list = await show([], { data });
    const orders = recordOrders(list);
    const finger = drag(list, 'Cork', itemIn(list, 'Kerry'), 0.5, 0.8);
    // Redraws the rows without changing the data. The gap must stay between Kerry and Mallow, and
    // the drag must go on although the row elements may have been replaced.
    data.dispatchEvent(new DataProviderRefreshEvent());
    await settle();
    expect(visibleRowsOf(list)).toEqual(['Dingle', 'Galway', 'Kerry', '…', 'Mallow']);
    finger.move(itemIn(list, 'Galway'), 0.5, 0.8);
    expect(visibleRowsOf(list)).toEqual(['Dingle', 'Galway', '…', 'Kerry', 'Mallow']);
    finger.lift();
    await settle();
    const second = drag(list, 'Cork', itemIn(list, 'Kerry'), 0.5, 0.8);
    // Removes Cork, the row being dragged. With nothing left to move, the stored place is cleared,
    // and moving over Kerry afterwards must not bring the gap back.
    rows.value = rows.value.slice(1);
    await settle();
    second.move(itemIn(list, 'Kerry'), 0.5, 0.8);
    expect(visibleRowsOf(list)).toEqual(towns.slice(1));
    second.lift();
    await settle();
    // The single order comes from the first drag. The second one ends without an event because its
    // row is gone.
    expect([orders, visibleRowsOf(list)]).toEqual([[['Cork', 'after', 'Galway']], towns.slice(1)]);
    expect(document.querySelector('.kx-listview-drag-image, .kx-listview-drop')).toBeNull();
  });

  it.each([
    ['is removed', ['Cork', 'Dingle', 'Galway', 'Mallow']],
    ['moves', ['Kerry', 'Cork', 'Dingle', 'Galway', 'Mallow']],
  ])('lands at the gap, even if the row beside it %s', async (_change, ids) => {
    const rows = observableArray(towns.map((id) => ({ id })));
    const list = await show([], { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }) });
    const orders = recordOrders(list);
    // Puts the gap between Kerry and Mallow, with "after Kerry" as the stored place. Both cases
    // then take Kerry away from the gap, so the place has to be found again from the row that
    // follows it, which gives "before Mallow".
    const finger = drag(list, 'Cork', itemIn(list, 'Kerry'), 0.5, 0.8);
    rows.value = ids.map((id) => ({ id }));
    // There is no wait between the data change and the drop, so the place must be corrected during
    // the drop itself and not just on the next move.
    finger.lift();
    await settle();
    expect([orders, visibleRowsOf(list)]).toEqual([[['Cork', 'before', 'Mallow']], ids]);
  });

  it('lands at the gap if a row arrives above while the pointer rests', async () => {
    const rows = observableArray(towns.map((id) => ({ id })));
    const list = await show([], { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }) });
    const orders = recordOrders(list);
    // Measured before the drag, since the gap will push Dingle down.
    const { top, height } = itemIn(list, 'Dingle').getBoundingClientRect();
    const finger = drag(list, 'Mallow', itemIn(list, 'Dingle'), 0.5, 0.2);
    rows.value = [{ id: 'Bantry' }, ...rows.value];
    await settle();
    const cork = itemIn(list, 'Cork');
    // The new first row pushes Cork to where Dingle was, so the resting pointer is now over Cork.
    // This is the distance from the top of Cork to that unchanged pointer position.
    const y = top + 0.2 * height - cork.getBoundingClientRect().top;
    expect(y).toBeGreaterThan(0);
    // Repeats the pointer position over a different row. Because the pointer hasn't moved and
    // nothing was scrolled, the gap must stay above Dingle. Choosing the place anew could move it
    // next to Cork.
    finger.move(cork, 0.5, y / cork.offsetHeight);
    finger.lift();
    await settle();
    expect(orders).toEqual([['Mallow', 'before', 'Dingle']]);
  });

  it('moves the row that the user has seen at the place of the press, even if data has just moved it', async () => {
    const list = await show(towns);
    const orders = recordOrders(list);
    const rows = observableArray(towns.map((id) => ({ id })));
    Object.assign(list, { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }) });
    await page.look();
    // Remembers where the user saw Dingle. Once Bantry is added on top, Cork is at that place, but
    // the press must still pick up Dingle.
    const { offsetTop, offsetHeight } = itemIn(list, 'Dingle');
    rows.value = [{ id: 'Bantry' }, ...rows.value];
    // Uses positions within the list instead of row elements, as the row below the pointer is what
    // is being tested. With rows of equal height, Dingle's old place starts at 1 row height, so
    // the target is at 4.8, in the lower part of Kerry, which is now the fifth row. Hence "after
    // Kerry".
    await userEvent.dragAndDrop(list, list, {
      sourcePosition: { x: 40, y: offsetTop + offsetHeight / 2 },
      targetPosition: { x: 40, y: offsetTop + offsetHeight * 3.8 },
      force: true,
    });
    expect(orders).toEqual([['Dingle', 'after', 'Kerry']]);
  });

  it('is reached by the next press at the place where the user has dropped it', async () => {
    const list = await show(towns, { selectionMode: 'single' });
    const rows = observableArray(towns.map((id) => ({ id })));
    Object.assign(list, { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }) });
    await page.look();
    // Plays the part of the application, which applies the new order as soon as it is told about
    // it.
    list.addEventListener('kxReorder', () => {
      rows.value = ['Dingle', 'Galway', 'Cork', 'Kerry', 'Mallow'].map((id) => ({ id }));
    });
    const { offsetHeight } = itemIn(list, 'Cork');
    // A target at 2.8 row heights is in the lower part of Galway, so Cork lands after it as the
    // third row. The click at 2.5 heights then hits the middle of the third row, which must
    // already be Cork.
    const targetPosition = { x: 40, y: offsetHeight * 2.8 };
    await userEvent.dragAndDrop(itemIn(list, 'Cork'), list, { targetPosition, force: true });
    await userEvent.click(list, { position: { x: 40, y: offsetHeight * 2.5 }, force: true });
    expect(list.selection).toEqual(['Cork']);
  });

  it('takes the other selected rows along if it is selected itself', async () => {
    const list = await show(towns, { selectionMode: 'multiple', selected: new KeySetImpl(['Mallow', 'Cork']) });
    const orders = recordOrders(list);
    for (const town of ['Cork', 'Dingle', 'Galway']) itemIn(list, town).dataset.testid = town;
    for (const town of ['Cork', 'Dingle']) {
      await userEvent.dragAndDrop(itemIn(list, town), itemIn(list, 'Galway'), {
        targetPosition: { x: 9, y: 40 },
        force: true,
      });
    }
    // Cork is selected and takes Mallow along, in the order of the rows and not in that of the key
    // set. Dingle isn't selected, so it moves alone.
    expect(orders).toEqual([
      ['Cork', 'Mallow', 'after', 'Galway'],
      ['Dingle', 'after', 'Galway'],
    ]);
  });

  it('needs a long press on touch screens, where other movements scroll', async () => {
    const list = await show(towns);
    // Replaces just the two timeout functions, which lets the test control the length of the press
    // while other asynchronous work goes on as usual.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    try {
      const moves = [100, 400].map((pressDuration) => {
        // Presses the row itself and not its handle. After 100 ms the movement scrolls and there
        // is no gap; after 400 ms it drags the row and shows one.
        const finger = putFingerDown(itemIn(list, 'Cork'));
        vi.advanceTimersByTime(pressDuration);
        const isScrolling = finger.move(itemIn(list, 'Galway'));
        const hasGap = visibleRowsOf(list).includes('…');
        finger.lift();
        return [isScrolling, hasGap];
      });
      expect(moves).toEqual([
        [true, false],
        [false, true],
      ]);
    } finally {
      vi.useRealTimers();
    }
  });
});

it('a line shows the drop position if the theme asks for it', async () => {
  // Has to come before the list is shown, so that the theme's answer is in place whenever the list
  // asks for it.
  vi.spyOn(ThemeUtils, 'getCachedCSSVarValues').mockReturnValue(['line']);
  const list = await show(towns);
  const finger = drag(list, 'Cork', itemIn(list, 'Galway'), 0.5, 0.8);
  const line = list.querySelector('.kx-listview-drop-target');
  expect([line?.previousElementSibling?.textContent, line?.clientHeight]).toEqual(['Galway', 2]);
  finger.lift();
});

it('rows from another list are handled by the application, and fire no reorder event', async () => {
  const drops: unknown[] = [];
  const drop = (_event: Event, { item, position, reorder }: DropDetail) =>
    drops.push([item?.textContent, position, reorder]);
  const dataTypes = 'text/towns';
  const from = await show(towns, { dnd: { drag: { items: { dataTypes } } } });
  const dnd = { ...reordering, drop: { items: { dataTypes, drop } } };
  // One list has a row, one is empty, and the last has no drop options. The first two get a drop,
  // the empty one without item or position, and the last refuses the rows although it allows
  // reordering of its own.
  const lists = [await show(['Sligo'], { dnd }), await show([], { dnd }), await show(['Tralee'])];
  const orders = lists.map(recordOrders);
  for (const list of lists) {
    const finger = drag(from, 'Cork', list.querySelector('li') ?? list, 0.5, 0.9);
    // Moves over the gap, if there is one.
    finger.move(list, 0.5, 0.8);
    finger.lift();
  }
  expect([drops, orders.flat()]).toEqual([
    [
      ['Sligo', 'after', false],
      [undefined, undefined, false],
    ],
    [],
  ]);
});

it('a drag is accepted as soon as it enters a row, because it may be dropped there immediately', async () => {
  const list = await show(['Sligo'], { dnd: { drop: { items: { dataTypes: 'text/towns' } } } });
  const dataTransfer = new DataTransfer();
  dataTransfer.setData('text/towns', '');
  const enter = new DragEvent('dragenter', { dataTransfer, bubbles: true, cancelable: true });
  // Sends a single "dragenter" without any "dragover" after it. Browsers treat a canceled event as
  // consent to the drop, so it must be canceled by the time the dispatch returns.
  itemIn(list, 'Sligo').dispatchEvent(enter);
  expect(enter.defaultPrevented).toBe(true);
});

it('canceling a drag from another list removes the gap', async () => {
  const dataTypes = 'text/towns';
  const from = await show(towns, { dnd: { drag: { items: { dataTypes } } } });
  const list = await show(['Sligo'], { dnd: { drop: { items: { dataTypes } } } });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const finger = drag(from, 'Cork', itemIn(list, 'Sligo'), 0.5, 0.9);
    const rowsDuringDrag = visibleRowsOf(list);
    // The other list gets no drop event in this case, so it has to remove its gap by other means.
    // The fake second that follows leaves time for delayed cleanup.
    finger.cancel();
    vi.advanceTimersByTime(1000);
    expect([rowsDuringDrag, visibleRowsOf(list)]).toEqual([['Sligo', '…'], ['Sligo']]);
  } finally {
    vi.useRealTimers();
  }
});

it('a plain widget accepts drops that the application does not refuse, even if a callback throws', async () => {
  const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const from = await show(towns, { dnd: { drag: { items: { dataTypes: 'text/towns' } } } });
  const element = document.createElement('ul');
  page.host.append(element);
  const drops: unknown[] = [];
  const items = {
    // For a plain widget, returning false accepts the drop, as it cancels the event. Sligo
    // therefore accepts rows and Tralee refuses them.
    dragOver: (_event: Event, { item }: DropDetail) => item?.textContent !== 'Sligo',
    dragLeave: () => {
      throw new Error('Gone');
    },
    drop: (_event: Event, { item, position }: DropDetail) => drops.push(item?.textContent, position),
  };
  const data = new ArrayDataProvider([{ id: 'Sligo' }, { id: 'Tralee' }], { keyAttributes: 'id' });
  const renderer = ({ data }: { data: unknown }) => Object(data).id;
  const widget = createWidget(ListView, element, { data, item: { renderer }, dnd: { drop: { items } } });
  await settle();
  // Crosses the two rows in both directions. The first drag leaves Sligo, where a drop was
  // possible, so the throwing callback runs and is logged once. It ends on Tralee, which refuses.
  // The second leaves Tralee without a callback, as no drop was possible there, and ends on Sligo,
  // which gives the single drop.
  for (const [first, second] of [element.children, [...element.children].toReversed()]) {
    if (!first || !second) throw new Error('There are no rows');
    const finger = drag(from, 'Cork', first, 0.5, 0.9);
    finger.move(second, 0.5, 0.9);
    finger.lift();
  }
  expect([drops, log.mock.calls]).toEqual([['Sligo', 'after'], [['Error: Error: Gone']]]);
  widget.destroy();
});

describe('cut rows', () => {
  // Tests choose menu options by their index here: 0 cuts and 4 pastes after the row. Changing the
  // order would make them click other commands.
  const entries = ['cut', 'copy', 'paste', 'paste-before', 'paste-after'];
  const menu = () => {
    const element = document.createElement('kx-menu');
    element.slot = 'contextMenu';
    for (const command of entries) {
      const option = document.createElement('kx-option');
      option.dataset.kxCommand = `kx-listview-${command}`;
      element.append(option);
    }
    return element;
  };

  // The menu is added after the list was first drawn, so the list is refreshed to take it into
  // account.
  async function showWithMenu(list: List): Promise<List> {
    list.append(menu());
    list.refresh();
    await settle();
    return list;
  }

  const offered = () =>
    [...document.querySelectorAll('kx-option')].filter(({ disabled }) => !disabled).map((each) => each.textContent);

  async function openMenu(item: Element): Promise<void> {
    item.dispatchEvent(new PointerEvent('contextmenu', { pointerType: 'mouse', bubbles: true, cancelable: true }));
    await settle();
  }

  it('can be pasted from the menu', async () => {
    const list = await showWithMenu(await show(towns));
    const orders = recordOrders(list);
    await openMenu(itemIn(list, 'Kerry'));
    expect(offered()).toEqual(['Cut', 'Copy']);
    await userEvent.click(page.find('kx-option'));
    await settle();
    expect(itemIn(list, 'Kerry').classList).toContain('kx-listview-cut');
    // The cut row itself offers no pasting, since it can't land beside itself. Other rows do, as
    // the check on Dingle shows.
    await openMenu(itemIn(list, 'Kerry'));
    expect(offered()).toEqual(['Cut', 'Copy']);
    await userEvent.keyboard('{Escape}');
    await openMenu(itemIn(list, 'Dingle'));
    expect(offered()).toEqual(['Cut', 'Copy', 'Paste before', 'Paste after']);
    await userEvent.click(page.find('kx-option', 4));
    await settle();
    expect([orders, list.querySelector('.kx-listview-cut')]).toEqual([[['Kerry', 'after', 'Dingle']], null]);
  });

  it('can be pasted from the menu if the rows are redrawn while it is open', async () => {
    const content = observableArray(towns.map((id) => ({ id })));
    const list = await showWithMenu(await show([], { data: new ArrayDataProvider(content, { keyAttributes: 'id' }) }));
    const references: unknown[] = [];
    list.addEventListener('kxReorder', (event) => {
      if (event instanceof CustomEvent) references.push(event.detail.reference);
    });
    const choose = async (town: string, option: number) => {
      await openMenu(itemIn(list, town));
      // Copies the row objects but keeps their IDs, which makes the list redraw while the menu is
      // open. The chosen command must then apply to the row's current element, not to the one the
      // menu was opened on.
      content.value = content.value.map((row) => ({ ...row }));
      await settle();
      await userEvent.click(page.find('kx-option', option));
      await settle();
    };
    await choose('Kerry', 0);
    expect(itemIn(list, 'Kerry').classList).toContain('kx-listview-cut');
    await choose('Dingle', 4);
    expect(references).toEqual([itemIn(list, 'Dingle')]);
  });

  it('can be pasted by keyboard', async () => {
    const list = await showWithMenu(await show(towns));
    const orders = recordOrders(list);
    const pastes = vi.fn();
    list.addEventListener('kxPaste', pastes);
    await userEvent.tab();
    // Nothing has been cut yet, so this paste must not reorder anything. After the cut, two steps
    // down lead from Cork to Galway, and the second paste puts Cork before it.
    await userEvent.keyboard('{Control>}v{/Control}');
    await userEvent.keyboard('{Control>}x{/Control}{ArrowDown}{ArrowDown}{Control>}v{/Control}');
    expect([orders, pastes.mock.calls.length]).toEqual([[['Cork', 'before', 'Galway']], 1]);
  });

  it('stay cut when they are redrawn', async () => {
    const data = new ArrayDataProvider(
      towns.map((id) => ({ id })),
      { keyAttributes: 'id' },
    );
    const list = await showWithMenu(await show([], { data }));
    const orders = recordOrders(list);
    await userEvent.tab();
    await userEvent.keyboard('{Control>}x{/Control}');
    data.dispatchEvent(new DataProviderRefreshEvent());
    await settle();
    // The mark must return after the redraw, and the paste below shows that the list still knows
    // which row was cut.
    expect(itemIn(list, 'Cork').classList).toContain('kx-listview-cut');
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{Control>}v{/Control}');
    expect(orders).toEqual([['Cork', 'before', 'Galway']]);
  });

  it('can be pasted into groups', async () => {
    const rows = [
      { id: 'Munster', children: [{ id: 'Cork' }] },
      { id: 'Ulster', children: [{ id: 'Derry' }] },
    ];
    const data = new ArrayTreeDataProvider<object>(rows, { keyAttributes: 'id' });
    const list = await showWithMenu(await show([], { data, expanded: new KeySetImpl(['Munster']) }));
    const orders = recordOrders(list);
    await userEvent.tab();
    // Munster is expanded, so the first step down reaches Cork and the second one Ulster. Pasting
    // on a group puts the row inside it, not beside it.
    await userEvent.keyboard('{ArrowDown}{Control>}x{/Control}{ArrowDown}{Control>}v{/Control}');
    // Does the same with the pointer. A row with children takes the drop inside, wherever the
    // pointer is on it.
    drag(list, 'Cork', page.find('.kx-listview-group-item', 1)).lift();
    // Leaves out the text of the reference row and compares just the moved row and the position.
    expect(orders.map((order) => (Array.isArray(order) ? order.slice(0, 2) : order))).toEqual([
      ['Cork', 'inside'],
      ['Cork', 'inside'],
    ]);
  });
});
