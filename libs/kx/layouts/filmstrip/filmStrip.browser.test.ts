/*
 * Tests film strips in a browser, with real layout, keys and clicks; drags are made of synthetic
 * pointer events. `show` builds a strip of buttons that are 100 px wide and waits for it to
 * settle. A test then turns pages or changes items, and mostly checks which items are visible.
 * After adding, moving or removing items, a test calls `refresh` on the strip, and where the
 * outcome takes time it waits with `settle` or polls.
 */
import axe from 'axe-core';
import { createWidget } from 'kxs/kxcomponentcore';
import { FilmStrip } from 'kxs/kxfilmstrip';
import { Logger } from 'kxs/kxlogger';
import { clickAt, useTestPage } from 'kxs/kxtestpage';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

type Strip = HTMLElementTagNameMap['kx-film-strip'];

const page = useTestPage();

// The direction is set on the root element, outside the test's host, so it would carry over to the
// next test.
afterEach(() => {
  document.documentElement.removeAttribute('dir');
  vi.restoreAllMocks();
});

async function show(count: number, properties: Partial<Strip> = {}, width = 300): Promise<Strip> {
  const strip = document.createElement('kx-film-strip');
  // Arrows are hidden by default, which leaves the full width to the items. `properties` comes
  // last and can override this.
  Object.assign(strip, { arrowVisibility: 'hidden', ...properties });
  strip.style.width = `${width}px`;
  strip.append(...Array.from({ length: count }, (_, index) => makeItem(index)));
  page.host.append(strip);
  await page.settle();
  return strip;
}

function makeItem(index: number): HTMLElement {
  const item = document.createElement('button');
  item.id = `item${index}`;
  item.textContent = String(index);
  item.style.width = '100px';
  return item;
}

/**
 * Cuts “item” off the ids, so `item2` gives “2”. An item without an id gives an empty text, which
 * is how the tests below recognize an input.
 */
const getVisibleItems = (strip: Strip) =>
  [...strip.querySelectorAll('.kx-filmstrip-item')]
    .filter((item) => item.checkVisibility())
    .map(({ id }) => id.slice(4));

const press = async (keys: string) => {
  await userEvent.keyboard(keys);
  await page.settle();
};

// Three items of 100 px fit into 350 px and stretch to 350 / 3 = 116.67 px. A limit of 0 means no
// limit, and 5 is more than fit. A limit of 2 gives 175 px each. At 80 px not even one item fits,
// but a page still has one, which shrinks.
it.each([
  [350, 0, 3, 116.67],
  [350, 5, 3, 116.67],
  [350, 2, 2, 175],
  [80, 0, 1, 80],
])('divides %i px among items of 100 px, with at most %i per page', async (width, maxItemsPerPage, count, length) => {
  const strip = await show(10, { maxItemsPerPage }, width);
  const [first] = strip.querySelectorAll('.kx-filmstrip-item-container');
  expect(getVisibleItems(strip).length).toBe(count);
  expect(first?.getBoundingClientRect().width).toBeCloseTo(length, 1);
  // The last page may be partly filled: 10 items make 4 pages of 3, 5 pages of 2 or 10 pages of 1.
  expect(strip.getPagingModel().getPageCount()).toBe(Math.ceil(10 / count));
});

it('leaves room beside its pages for arrows, which turn the page', async () => {
  page.host.style.setProperty('--target', '44px');
  const strip = await show(3, { arrowVisibility: 'visible' }, 250);
  const arrow = (edge: string) => strip.getNodeBySubId({ subId: `kx-filmstrip-${edge}-arrow` });
  const [start, end] = [arrow('start'), arrow('end')];
  if (!(start instanceof HTMLElement && end instanceof HTMLElement)) throw new Error('There are no arrows.');
  const length = page.find('.kx-filmstrip-page').offsetWidth;
  // The page is 250 - 88 = 162 px wide: the start arrow keeps its room although it is hidden on
  // the first page. Only one item fits, so there is a next page for the end arrow.
  expect([length, start.hidden, end.hidden]).toEqual([250 - 2 * 44, true, false]);
  await userEvent.click(end);
  await page.settle();
  expect(strip.getPagingModel().getPage()).toBe(1);
  const { violations } = await axe.run(page.host);
  expect(violations.map(({ id }) => id)).toEqual([]);
});

describe('keys', () => {
  // Page 2 is the last. A further step stays there without looping and leads to page 0 with it; in
  // the same way, a step back from page 0 leads to page 2. From right to left, the left arrow key
  // goes forward: the last row visits pages 1, 0 and 1.
  it.each([
    ['ltr', 'off', '{ArrowRight}', '1'],
    ['ltr', 'off', '{ArrowLeft}', '0'],
    ['ltr', 'off', '{End}{ArrowRight}', '2'],
    ['ltr', 'page', '{End}{ArrowRight}', '0'],
    ['ltr', 'page', '{ArrowUp}', '2'],
    ['rtl', 'off', '{ArrowLeft}{ArrowRight}{ArrowLeft}', '1'],
  ] as const)('in %s with looping %s: %s leads to page %s', async (dir, looping, keys, expected) => {
    document.documentElement.dir = dir;
    const strip = await show(3, { looping, maxItemsPerPage: 1 });
    // The strip itself needs the focus, because keys pressed inside an item don't turn the page.
    strip.focus();
    await press(keys);
    expect(getVisibleItems(strip)).toEqual([expected]);
  });

  it('do not turn the page inside an item, and the focus moves along when the page turns', async () => {
    const strip = await show(3, { maxItemsPerPage: 1 });
    page.find('#item0').focus();
    await press('{ArrowRight}');
    expect(getVisibleItems(strip)).toEqual(['0']);
    await strip.getPagingModel().setPage(1);
    await page.settle();
    // `item0` had the focus and is now hidden, so the focus has moved to the item on the new page.
    expect([getVisibleItems(strip), document.activeElement?.id]).toEqual([['1'], 'item1']);
  });
});

describe('a finger', () => {
  const touch = (target: Element, type: string, x: number, y = 0) => {
    const init = { clientX: x, clientY: y, isPrimary: true, pointerId: 1, pointerType: 'touch' };
    target.dispatchEvent(new PointerEvent(`pointer${type}`, { ...init, bubbles: true, cancelable: true }));
  };

  /** Drags by this distance, measured from where the drag is recognized. */
  const drag = async (distance: number) => {
    // A first movement of 4 px starts the drag and doesn't count towards the distance. For -99 the
    // finger goes from 200 to 196 and then to 97.
    const direction = Math.sign(distance);
    const item = page.find('.kx-filmstrip-page:not([hidden]) .kx-filmstrip-item');
    touch(item, 'down', 200);
    touch(item, 'move', 200 + 4 * direction);
    touch(item, 'move', 200 + 4 * direction + distance);
    touch(item, 'up', 200 + 4 * direction + distance);
    await page.settle();
  };

  // From left to right, a negative distance leads to the next page; from right to left, a positive
  // one does. At the last page, -99 px changes nothing without looping and leads to page 0 with
  // it.
  it.each([
    // The strip is 300 px wide. Its page turns after 33% of this: 99 px.
    ['ltr', 'off', 0, -98, '0'],
    ['ltr', 'off', 0, -99, '1'],
    ['ltr', 'off', 1, 99, '0'],
    ['ltr', 'off', 2, -99, '2'],
    ['ltr', 'page', 2, -99, '0'],
    ['ltr', 'page', 0, 99, '2'],
    ['rtl', 'off', 0, 99, '1'],
  ] as const)(
    'in %s with looping %s, drags from page %i by %i px to page %s',
    async (dir, looping, from, distance, expected) => {
      document.documentElement.dir = dir;
      const strip = await show(3, { looping, maxItemsPerPage: 1, currentItem: from });
      await drag(distance);
      // The empty transform shows that the page isn't left shifted after the drag.
      expect([getVisibleItems(strip), page.find('.kx-filmstrip-page:not([hidden])').style.transform]).toEqual([
        [expected],
        '',
      ]);
    },
  );

  it('shows the neighboring page during a drag, and leaves vertical movements to scrolling', async () => {
    const strip = await show(3, { maxItemsPerPage: 1, looping: 'page' });
    const item = page.find('#item0');
    touch(item, 'down', 200);
    touch(item, 'move', 190);
    touch(item, 'move', 170);
    // The drag is recognized at 190, so the page has moved by 170 - 190 = -20 px.
    expect([getVisibleItems(strip), page.find('.kx-filmstrip-page').style.transform]).toEqual([
      ['0', '1'],
      'translate3d(-20px, 0px, 0px)',
    ]);
    // Now 20 px to the right of 190, so the page before comes into view. With looping, this is the
    // last one.
    touch(item, 'move', 210);
    expect(getVisibleItems(strip)).toEqual(['0', '2']);
    // A canceled drag returns to the page where it began.
    touch(item, 'cancel', 210);
    await page.settle();
    expect(getVisibleItems(strip)).toEqual(['0']);
    touch(item, 'down', 200);
    // Moves 5 px sideways but 20 px down, so the gesture counts as vertical. The 150 px to the
    // left that follow no longer turn the page.
    touch(item, 'move', 195, 20);
    touch(item, 'move', 50, 20);
    touch(item, 'up', 50, 20);
    await page.settle();
    expect(getVisibleItems(strip)).toEqual(['0']);
  });
});

describe('the current item', () => {
  it('changes to the first item when the page turns, and setting it shows its page', async () => {
    const strip = await show(5, { maxItemsPerPage: 2, currentItem: 'item3' });
    // The pages are 0 and 1, 2 and 3, and 4. `item3` stays current although it isn't the first on
    // its page, and its index has been filled in.
    expect([getVisibleItems(strip), strip.currentItem]).toEqual([['2', '3'], { id: 'item3', index: 3 }]);
    await strip.getPagingModel().setPage(2);
    await page.settle();
    expect(strip.currentItem).toEqual({ id: 'item4', index: 4 });
    // A number is taken as an index, and the property then returns both the id and the index.
    strip.currentItem = 1;
    await page.settle();
    expect([getVisibleItems(strip), strip.currentItem]).toEqual([['0', '1'], { id: 'item1', index: 1 }]);
    expect(() => strip.setProperty('currentItem', { index: 7 })).toThrow('No such item exists: {"index":7}');
  });

  it('stays visible when the application changes the items', async () => {
    vi.spyOn(Logger, 'warn').mockReturnValue();
    const strip = await show(0, { maxItemsPerPage: 1 });
    const paging = strip.getPagingModel();
    const counts: number[] = [];
    paging.on('pageCount', ({ pageCount }) => void counts.push(pageCount));
    strip.append(makeItem(0), makeItem(1), makeItem(2));
    strip.refresh();
    await paging.setPage(2);
    await page.settle();
    strip.prepend(makeItem(3));
    strip.refresh();
    // The new item moves `item2` from index 2 to 3. With one item per page, its page number
    // changes too, while the visible item stays.
    expect([getVisibleItems(strip), paging.getPage()]).toEqual([['2'], 3]);
    // Removes the current item and the one before it. `item3` and `item0` remain, and the strip
    // falls back to `item0` on the last page.
    for (const id of ['item2', 'item1']) page.find(`#${id}`).remove();
    strip.refresh();
    expect([getVisibleItems(strip), paging.getPage(), counts]).toEqual([['0'], 1, [3, 4, 2]]);
  });
});

it('stays on its page, also without ids, when the application removes the items in front of it', async () => {
  const strip = await show(6, { maxItemsPerPage: 2 });
  const items = [...strip.querySelectorAll('button')];
  // Without ids, the strip can find its items again only by the elements themselves.
  for (const item of items) item.removeAttribute('id');
  await strip.getPagingModel().setPage(1);
  await page.settle();
  for (const item of items.slice(0, 2)) item.remove();
  strip.refresh();
  expect(items.filter((item) => item.checkVisibility()).map((item) => item.textContent)).toEqual(['2', '3']);
});

it('shows the focused item after others were added in front of it', async () => {
  const strip = await show(6);
  page.find('#item2').focus();
  strip.prepend(makeItem(6));
  strip.refresh();
  await page.settle();
  // The order is now 6, 0, 1, then 2, 3, 4, then 5. The focused `item2` has moved from the first
  // page to the second, and the strip follows it.
  expect([getVisibleItems(strip), document.activeElement?.id]).toEqual([['2', '3', '4'], 'item2']);
});

it('stays on the page to which the user is turning when items are added in front of it', async () => {
  const strip = await show(3, { maxItemsPerPage: 1 });
  page.find('#item0').focus();
  // Not awaited, so that the items change while the page is still turning.
  void strip.getPagingModel().setPage(1);
  strip.prepend(makeItem(3));
  strip.refresh();
  await page.settle();
  expect([getVisibleItems(strip), document.activeElement?.id]).toEqual([['1'], 'item1']);
});

it('leaves the user in a field while items are added and moved, and shows these when the user has left the field', async () => {
  const strip = await show(2);
  const input = document.createElement('input');
  page.find('#item1').replaceWith(input);
  strip.refresh();
  // Records each change event, to show that the rearrangement doesn't end the editing early.
  const saved = vi.fn();
  input.addEventListener('change', () => saved(input.value));
  await userEvent.type(input, 'nice ');
  const { left } = input.getBoundingClientRect();
  strip.prepend(makeItem(2), page.find('#item0'));
  strip.refresh();
  await userEvent.keyboard('dog');
  // While the field has the focus, it stays at the same place and nothing is saved. The added and
  // moved items aren't visible yet.
  expect([saved.mock.calls, getVisibleItems(strip), input.getBoundingClientRect().left]).toEqual([[], [''], left]);
  input.blur();
  await expect.poll(() => getVisibleItems(strip)).toEqual(['2', '0', '']);
  // Both halves of the text arrive in a single change, made by leaving the field.
  expect(saved.mock.calls).toEqual([['nice dog']]);
});

it('ignores a press where the button of a field was until an item in front of it was removed', async () => {
  const strip = await show(1);
  const buttons = [1, 2].map(makeItem);
  for (const button of buttons) {
    const field = document.createElement('div');
    field.className = 'kx-text-field-container';
    field.append(button);
    strip.append(field);
  }
  strip.refresh();
  const [button, next] = buttons;
  button?.focus();
  // Measured before the removal, to press later at the place that the button had then.
  const { left = 0, top = 0 } = button?.getBoundingClientRect() ?? {};
  page.find('#item0').remove();
  strip.refresh();
  const at = { clientX: left + 5, clientY: top + 5 };
  // Makes sure that the next field's button has really moved to this place; otherwise the press
  // would prove nothing.
  expect(document.elementFromPoint(at.clientX, at.clientY) === next).toBe(true);
  const press = new PointerEvent('pointerdown', { ...at, bubbles: true, cancelable: true });
  next?.dispatchEvent(press);
  // Ends the press.
  window.dispatchEvent(new MouseEvent('click'));
  expect(press.defaultPrevented).toBe(true);
});

// A press just after a change goes to the item that was at this place before: `item1` in the first
// two rows, although it has moved. If that item was removed, the press reaches nothing, rather
// than the item that took its place.
it.each([
  ['moved', 1, ['item1'], (strip: Strip) => strip.prepend(makeItem(9))],
  ['removed', 1, ['item1'], () => page.find('#item0').remove()],
  ['removed', 0, [], () => page.find('#item0').remove()],
])('just after item 0 is %s, a press where item %i was reaches %j', async (_change, pressed, expected, change) => {
  const strip = await show(5);
  await page.look();
  const clicked: string[] = [];
  strip.addEventListener('click', ({ target }) => target instanceof HTMLButtonElement && clicked.push(target.id));
  const { left, top } = page.find(`#item${pressed}`).getBoundingClientRect();
  change(strip);
  strip.refresh();
  await clickAt(left + 50, top + 5);
  await page.settle();
  expect(clicked).toEqual(expected);
});

it('leaves the user in a field that they use before the first refresh', async () => {
  // The strip starts empty, and the user types into a field that it hasn't arranged yet.
  const strip = await show(0);
  const input = document.createElement('input');
  strip.append(makeItem(1), input);
  await userEvent.type(input, 'nice ');
  strip.refresh();
  await userEvent.keyboard('dog');
  expect(input.value).toBe('nice dog');
  input.blur();
  await expect.poll(() => getVisibleItems(strip)).toEqual(['1', '']);
});

it('arranges its items when it becomes visible, and again when it is resized', async () => {
  page.host.hidden = true;
  const strip = await show(4);
  // A hidden strip has no width to divide into pages, so there is no current page.
  expect(strip.getPagingModel().getPage()).toBe(-1);
  page.host.hidden = false;
  // No call of `refresh` here: the strip notices by itself that it has become visible, and below
  // that it has a new width.
  await expect.poll(() => getVisibleItems(strip)).toEqual(['0', '1', '2']);
  strip.style.width = '200px';
  await expect.poll(() => getVisibleItems(strip)).toEqual(['0', '1']);
});

it('finishes turning when the page arrives, not when a transition inside an item ends', async () => {
  // Far longer than the test, so that the turn ends only through the events dispatched below.
  page.host.style.setProperty('--motion-enter', '1000s');
  const strip = await show(2, { maxItemsPerPage: 1 });
  void strip.getPagingModel().setPage(1);
  const old = page.find('.kx-filmstrip-page');
  await expect.poll(() => old.classList.contains('kx-filmstrip-transition')).toBe(true);
  // Bubbles up to the page, but its target is the item, so the turn goes on and both pages stay
  // visible.
  page.find('#item0').dispatchEvent(new Event('transitionend', { bubbles: true }));
  expect(getVisibleItems(strip)).toEqual(['0', '1']);
  old.dispatchEvent(new Event('transitionend'));
  await page.settle();
  expect(getVisibleItems(strip)).toEqual(['1']);
});

it('destroying a film strip restores the original element', () => {
  const list = document.createElement('div');
  // The text between the items has to survive as well.
  list.append(makeItem(0), 'between', makeItem(1));
  page.host.append(list);
  const before = list.outerHTML;
  const strip = createWidget(FilmStrip, list, { looping: 'page' });
  expect(list.querySelectorAll('.kx-filmstrip-arrow').length).toBe(2);
  strip.destroy();
  // Class attributes that are left empty don't count as a difference.
  expect(list.outerHTML.replaceAll(' class=""', '')).toBe(before);
});

it('rejects unsupported values with an error message', async () => {
  const strip = await show(1);
  expect(() => Object.assign(strip, { looping: 'items' })).toThrow(
    "Kestrix FilmStrip: Unsupported value set as 'looping' property: items",
  );
  // The rejected value hasn't replaced the previous one.
  expect(strip.looping).toBe('off');
});
