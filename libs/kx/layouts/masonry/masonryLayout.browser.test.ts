/*
 * Exercises the masonry layout in a browser, through its methods and through simulated keyboard,
 * mouse and touch input. Most tests build a layout with `show`, whose listeners record events as
 * strings in the shared `events` array, and then compare that array and the result of
 * `getPositions` with expected values. Where changes are animated, `page.settle()` has to come
 * before the final positions are read; assertions placed before it look at the state in between.
 */
import axe from 'axe-core';
import { createWidget } from 'kxs/kxcomponentcore';
import { Config } from 'kxs/kxconfig';
import { MasonryLayout } from 'kxs/kxmasonrylayout';
import { Menu } from 'kxs/kxmenu';
import { putFingerDown, useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

type Layout = HTMLElementTagNameMap['kx-masonry-layout'];

const page = useTestPage();
/** Events of the layout, each with the id of its tile and the other details. */
const events: string[] = [];

beforeEach(() => {
  // The array is shared by the whole file, so events of one test would otherwise show up in the
  // next.
  events.length = 0;
});

afterEach(() => {
  // The direction is set on the document element, outside the test page's host, and would carry
  // over to later tests.
  document.documentElement.removeAttribute('dir');
  vi.restoreAllMocks();
});

/**
 * The button serves as the drag handle. Its text is the tile's id, so the text of the focused
 * element tells which tile has the focus.
 */
const makeTile = (id: string, size: string) =>
  `<div id="${id}" class="kx-masonrylayout-tile-${size}"><button>${id}</button></div>`;

/** Shows a layout with three columns of 100 px. `tiles` is a list such as "a 2x1, b 1x1". */
async function show(tiles: string, contextMenu = ''): Promise<Layout> {
  // Ids have to be a single character: "a 2x1" is cut into "a" and "2x1" at fixed positions.
  const markup = tiles.split(', ').map((tile) => makeTile(tile.slice(0, 1), tile.slice(2)));
  const layout = await page.show(`<kx-masonry-layout>${markup.join('')}${contextMenu}</kx-masonry-layout>`, {
    reorderHandle: 'button',
  });
  layout.style.width = '300px';
  layout.style.setProperty('--kx-masonrylayout-cell-width', '100px');
  layout.style.setProperty('--kx-masonrylayout-cell-height', '100px');
  // The sizes are set after the layout was created, so it has to measure its cells again. The
  // listeners follow only afterwards and record just what the test itself causes.
  layout.refresh();
  for (const type of [
    'kxBeforeInsert',
    'kxBeforeRemove',
    'kxBeforeResize',
    'kxResize',
    'kxBeforeReorder',
    'kxReorder',
  ]) {
    layout.addEventListener(type, (event) => {
      if (!(event instanceof CustomEvent)) return;
      // Drops the original event, which has no useful text form. The other details are joined in
      // the order of their properties, for example "kxReorder a 0 2" for a move from index 0 to
      // index 2.
      const { tile, originalEvent: _originalEvent, ...detail } = event.detail;
      events.push([type, tile.id, ...Object.values(detail)].join(' '));
    });
  }
  return layout;
}

/** Returns the tiles in tab order, each with its column and row. */
const getPositions = (layout: Layout) =>
  [...layout.querySelectorAll<HTMLElement>('.kx-masonrylayout-tile')]
    .map(
      ({ id, style }) =>
        `${id}${Number.parseInt(style.insetInlineStart, 10) / 100}${Number.parseInt(style.top, 10) / 100}`,
    )
    .join(' ');

/**
 * Lasts until `afterEach` restores the mocks, so each test that needs animations has to call this
 * itself.
 */
const enableAnimations = () => vi.spyOn(Config, 'getAutomationMode').mockReturnValue('disabled');

it.each(['ltr', 'rtl'])(
  'places tiles where they fit, and rearranges them when sizes change, in %s',
  async (direction) => {
    document.documentElement.dir = direction;
    const layout = await show('a 2x1, b 2x2, c 1x1, d 1x1');
    // The wide tile a leaves one free column in row 0. b doesn't fit there, so c moves up and also
    // comes before b in the document.
    expect(getPositions(layout)).toBe('a00 c20 b01 d21');
    const [first, second] = ['#a', '#c'].map((id) => page.find(id).getBoundingClientRect().left);
    expect(Number(first) < Number(second)).toBe(direction === 'ltr');
    // Three rows of 100 px, since b covers rows 1 and 2.
    expect(layout.offsetHeight).toBe(300);
    layout.style.width = '210px';
    // Only two columns fit into 210 px: a fills row 0 and b rows 1 and 2, which leaves row 3 for c
    // and d. The layout notices the new width by itself, at a later time, hence the polling.
    await expect.poll(() => getPositions(layout)).toBe('a00 b01 c03 d13');
    layout.style.setProperty('--kx-masonrylayout-cell-height', '200px');
    // The rows are the same as before, but `getPositions` still divides by 100, so cells of 200 px
    // double each row number.
    await expect.poll(() => getPositions(layout)).toBe('a00 b02 c06 d16');
    const { violations } = await axe.run(page.host);
    expect(violations.map(({ id }) => id)).toEqual([]);
  },
);

// The focus goes to the tile that follows the removed one, or to the one before it if the last
// tile is removed.
it.each([
  ['b', 'c', 'a00 c10 d20'],
  ['d', 'c', 'a00 b10 c20'],
  ['a', 'b', 'b00 c10 d20'],
])('closes the gap when %s is removed, and moves its focus to %s', async (removed, focused, expected) => {
  enableAnimations();
  const layout = await show('a 1x1, b 1x1, c 1x1, d 1x1');
  page.find(`#${removed} button`).focus();
  layout.removeTile(`#${removed}`);
  // The removed tile stays in the document while its removal is animated.
  expect(layout.children.length).toBe(4);
  await page.settle();
  expect([getPositions(layout), document.activeElement?.textContent, events]).toEqual([
    expected,
    focused,
    [`kxBeforeRemove ${removed}`],
  ]);
});

it('inserts new tiles, and finishes each change before it starts the next', async () => {
  enableAnimations();
  const layout = await show('a 1x1, b 1x1');
  // The new tiles start outside the layout. insertTile finds them by their selectors and moves
  // them in.
  page.host.insertAdjacentHTML('beforeend', makeTile('c', '2x1') + makeTile('d', '1x1'));
  layout.insertTile('#c', 1);
  layout.insertTile('#d');
  layout.resizeTile('#a', 'kx-masonrylayout-tile-2x1');
  layout.removeTile('#b');
  // The calls above don't wait for each other. Even so, the resize has already been reported as
  // complete when the removal of b begins.
  expect(events.at(-2)).toMatch(/^kxResize a/);
  await page.settle();
  // c is two columns wide and doesn't fit beside a, so it goes to row 1, and d fills the free cell
  // in row 0. The -1 in the events below stands for an insertion without an index.
  expect(getPositions(layout)).toBe('a00 d20 c01');
  expect(events).toEqual([
    'kxBeforeInsert c 1',
    'kxBeforeInsert d -1',
    'kxBeforeResize a kx-masonrylayout-tile-1x1 kx-masonrylayout-tile-2x1',
    'kxResize a kx-masonrylayout-tile-1x1 kx-masonrylayout-tile-2x1',
    'kxBeforeRemove b',
  ]);
  expect(page.find('#d').getAnimations()).toEqual([]);
});

it('accepts a change made by a listener of the previous change', async () => {
  const layout = await show('a 1x1, b 1x1, c 1x1');
  enableAnimations();
  // Requests another change while the resize is still being reported. Both this removal and that
  // of b must take effect, which leaves c alone in the first cell.
  layout.addEventListener('kxResize', () => layout.removeTile('#a'), { once: true });
  layout.resizeTile('#a', 'kx-masonrylayout-tile-2x1');
  layout.removeTile('#b');
  expect(page.find('#b').isConnected).toBe(true);
  await page.settle();
  expect(getPositions(layout)).toBe('c00');
});

it('does not animate tiles if the user prefers reduced motion', async () => {
  const layout = await show('a 1x1, b 1x1');
  enableAnimations();
  // Every media query now matches. The inner call still reaches the real function, because the spy
  // has no return value of its own until its argument has been evaluated.
  vi.spyOn(window, 'matchMedia').mockReturnValue({ ...matchMedia('all'), matches: true });
  layout.removeTile('#a');
  // There is no wait here: without animations, b must be in its final place as soon as removeTile
  // returns.
  expect([getPositions(layout), page.find('#b').getAnimations()]).toEqual(['b00', []]);
});

it('changes nothing if a listener prevents the event or no tile matches', async () => {
  const layout = await show('a 1x1, b 1x1');
  layout.addEventListener('kxBeforeRemove', (event) => event.preventDefault());
  layout.removeTile('#a');
  expect(() => layout.removeTile('#x')).toThrow(/remove tile because no tile found for selector: #x$/);
  expect(() => layout.resizeTile('#a', 'kx-masonrylayout-tile-1x1')).toThrow(/is already applied\.$/);
  expect(getPositions(layout)).toBe('a00 b10');
});

describe('reordering tiles', () => {
  const menu = `<kx-menu slot="contextMenu">
    <kx-option data-kx-command="kx-masonrylayout-cut"></kx-option>
    <kx-option data-kx-command="kx-masonrylayout-paste-before"></kx-option>
    <kx-option data-kx-command="kx-masonrylayout-paste-after"></kx-option></kx-menu>`;

  // Opens the context menu of a tile from its focused button, then moves to an entry with the
  // given keys and confirms it. The menu has to settle before the keys are sent.
  const choose = async (tile: string, keys: string) => {
    page.find(`#${tile} button`).focus();
    await userEvent.keyboard('{ContextMenu}');
    await page.settle();
    await userEvent.keyboard(`${keys}{Enter}`);
    await page.settle();
  };

  it('works with the keyboard', async () => {
    const layout = await show('a 1x1, b 1x1, c 1x1', menu);
    await choose('a', '{ArrowDown}');
    // The markup gives the options neither an id nor a text, so both are filled in from their
    // commands.
    expect(page.find('#kxmasonrylayoutcut').textContent).toBe('Cut');
    await choose('c', '{End}');
    expect([getPositions(layout), events, document.activeElement?.textContent]).toEqual([
      'b00 c10 a20',
      ['kxBeforeReorder a 0', 'kxReorder a 0 2'],
      'c',
    ]);
  });

  // Tiles are 100 px wide, so 80 px is in the right half of c and 10 px in the left half. A drop
  // in the half towards the inline end puts a after c, which is the left half in rtl. The reported
  // index counts without the old place of a: before c, it is 1.
  it.each([
    ['ltr', 'c', 80, 'b00 c10 a20', 2],
    ['ltr', 'c', 10, 'b00 a10 c20', 1],
    ['rtl', 'c', 10, 'b00 c10 a20', 2],
  ] as const)('works with the mouse, in %s onto %s at %i px', async (direction, target, x, expected, toIndex) => {
    enableAnimations();
    document.documentElement.dir = direction;
    const layout = await show('a 1x1, b 1x1, c 1x1');
    const targetPosition = { x, y: 50 };
    await userEvent.dragAndDrop(page.find('#a button'), page.find(`#${target}`), { targetPosition });
    await page.settle();
    expect([getPositions(layout), events]).toEqual([expected, ['kxBeforeReorder a 0', `kxReorder a 0 ${toIndex}`]]);
  });

  it('works with a long press on a handle, even if other tiles are added and removed in the meantime', async () => {
    const layout = await show('a 1x1, b 1x1, c 1x1, d 1x1');
    page.host.insertAdjacentHTML('beforeend', makeTile('n', '1x1'));
    // Fakes just the timers of the long press, so that it passes at once. Real timers are back
    // before the finger moves.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const finger = putFingerDown(page.find('#a button'));
    vi.advanceTimersByTime(350);
    vi.useRealTimers();
    finger.move(page.find('#b'), 0.2);
    layout.insertTile('#n', 0);
    layout.removeTile('#d');
    finger.move(page.find('#c'), 0.8);
    finger.lift();
    await page.settle();
    // n was inserted in front, so a is reported as moving from index 1 instead of 0. As the fourth
    // tile in three columns, it wraps to row 1.
    expect([getPositions(layout), events.at(-1)]).toEqual(['n00 b10 c20 a01', 'kxReorder a 1 3']);
  });

  it('drags the pressed tile, even if another one takes its place during the press', async () => {
    const layout = await show('a 1x1, b 1x1, c 1x1');
    page.host.insertAdjacentHTML('beforeend', makeTile('n', '1x1'));
    const insert = () => layout.insertTile('#n', 0);
    // The listener runs during the press, before the drag starts. From then on n is at index 0,
    // where a was pressed.
    page.find('#a').addEventListener('pointerdown', insert, { once: true });
    await userEvent.dragAndDrop(page.find('#a button'), page.find('#c'), { targetPosition: { x: 80, y: 50 } });
    await page.settle();
    expect([getPositions(layout), events.at(-1)]).toEqual(['n00 b10 c20 a01', 'kxReorder a 1 3']);
  });

  it('rejects a drop onto a tile without a handle', async () => {
    const layout = await show('a 1x1, b 1x1, c 1x1');
    page.find('#c button').remove();
    await userEvent.dragAndDrop(page.find('#a button'), page.find('#c'));
    await page.settle();
    // The drop is still reported, with the same index twice. A drop outside the layout, as in the
    // next test, sends no kxReorder at all.
    expect([getPositions(layout), events.at(-1)]).toEqual(['a00 b10 c20', 'kxReorder a 0 0']);
  });

  it('returns a tile to its place if it is dropped outside', async () => {
    const layout = await show('a 1x1, b 1x1, c 1x1');
    page.host.append(document.createElement('hr'));
    await userEvent.dragAndDrop(page.find('#b button'), page.find('hr'));
    await page.settle();
    expect([getPositions(layout), events]).toEqual(['a00 b10 c20', ['kxBeforeReorder b 1']]);
    expect(page.find('#b').checkVisibility()).toBe(true);
  });
});

it('accepts a plain list as its context menu', async () => {
  page.host.innerHTML = `<div>${makeTile('a', '1x1')}${makeTile('b', '1x1')}</div>
    <ul><li data-kx-command="cut"></li><li data-kx-command="pasteAfter"></li><li><a href="#">Print</a></li></ul>`;
  const list = page.find('main > div');
  const menu = page.find('ul');
  createWidget(Menu, menu, {});
  const layout = createWidget(MasonryLayout, list, { reorderHandle: 'button', contextMenu: () => menu });
  const choose = async (selector: string, name: string) => {
    await userEvent.click(page.find(selector), { button: 'right' });
    await page.settle();
    const offered = [...menu.querySelectorAll('li')].filter((item) => item.checkVisibility());
    // If no visible entry has this name, the click goes to the menu itself.
    await userEvent.click(offered.find(({ textContent }) => textContent === name) ?? menu);
    await page.settle();
    return offered.map(({ textContent }) => textContent);
  };
  expect(await choose('#a button', 'Cut')).toEqual(['Cut', 'Paste after', 'Print']);
  await choose('#b button', 'Paste after');
  expect([...list.children].map(({ id }) => id)).toEqual(['b', 'a']);
  list.style.paddingBottom = '50px';
  // Away from the tiles, the commands for tiles aren't offered. Print has no command and stays
  // visible.
  expect(await choose('main > div', 'Print')).toEqual(['Print']);
  layout.destroy();
});

it('destroying a masonry layout restores the original element', () => {
  page.host.innerHTML = `<div>${makeTile('a', '2x1')}${makeTile('b', '3x1')}${makeTile('c', '1x1')}</div>`;
  const list = page.find('main > div');
  const before = list.outerHTML;
  createWidget(MasonryLayout, list, {}).destroy();
  // Removing the last class or style can leave an empty attribute behind, which counts as
  // restored.
  expect(list.outerHTML.replaceAll(/ (class|style)=""/g, '')).toBe(before);
});
