/*
 * Runs the n-box in a browser against a real drawing and checks what a user or an automation tool
 * would notice: focus, selection, texts, positions and events. The tests share three variables:
 * the current component, the options it was last drawn with, and the list of events it has sent. A
 * test calls show first, which replaces the options and renders. Key presses, clicks or touches
 * then make the component send events, whose handler stores changed options and renders again on
 * request. Results are read from the current picture, which has to be fetched anew after a render,
 * or from the DOM.
 */
import { Config } from 'kxs/kxconfig';
import { NBox, type NBoxNodeOptions, type NBoxOptions } from 'kxs/kxnbox-toolkit';
import { Agent, type ComponentEvent } from 'kxs/kxplx-toolkit';
import { putFingerDown } from 'kxs/kxtestpage';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { findCurrentNode, findShape } from '../plx/input/pressedShape.ts';
import { useDrawing } from '../testing/drawing.testing.ts';
import { locatorToSubId, subIdToLocator } from './elements/locators.ts';

const band = (...ids: readonly string[]) => ids.map((id) => ({ id, label: id }));
/**
 * Leaves the key groupCategory out when there is no category, instead of setting it to undefined.
 */
const person = (id: string, row: string, column: string, groupCategory?: string): NBoxNodeOptions => {
  return { id, row, column, label: id, ...(groupCategory && { groupCategory }) };
};

const drawing = useDrawing(390, 400);
let nbox: NBox;
let options: NBoxOptions;
const events: ComponentEvent[] = [];

beforeEach(() => {
  // Empties the array in place, because the handlers of all components push to this same array.
  events.length = 0;
  addNBox();
});

/** Responds to events as the element does: stores changed options, and renders when the component asks for it. */
function addNBox(): void {
  // The handler reads nbox and options when an event arrives, not when it is created, so it works
  // with the latest values of both. It stores nothing but option changes: a test that needs a
  // reported selection in the next render has to put it into the options itself.
  nbox = new NBox(drawing.context, (event) => {
    events.push(event);
    if (event.type === 'optionChange') options = { ...options, [event.key]: event.value };
    // Renders at the standard size, even if show has drawn at another one before.
    if (event.type === 'plxRender') nbox.render(options, 390, 400);
  });
  drawing.context.getStage().addChild(nbox);
}

/**
 * Starts from a grid of two by two cells, which the given options can override. Nothing carries
 * over from the previous options, so state such as an open drawer or a maximized cell is lost
 * unless it is passed again.
 */
function show(more: NBoxOptions, width = 390, height = 400): void {
  options = { rows: band('low', 'high'), columns: band('a', 'b'), ...more };
  nbox.render(options, width, height);
}

/**
 * The ids depend on the index alone, so two calls for one chart yield duplicate ids unless the
 * caller renames them.
 */
const people = (count: number, row: string, column: string, group?: string) =>
  Array.from({ length: count }, (_, index) => person(`P${index}`, row, column, group));
const drawnNodes = () => [...(nbox.getPicture()?.nodes.values() ?? [])];
const textsOf = (node: Element | undefined) =>
  [...(node?.querySelectorAll('text') ?? [])].map((text) => text.textContent);

/**
 * Returns the name of the part that has the focus after the key was handled, so a list of presses
 * gives the path of the focus.
 */
const press = (keyCode: number, keys: KeyboardEventInit = {}) => {
  const event = new KeyboardEvent('keydown', { keyCode, bubbles: true, cancelable: true, ...keys });
  drawing.context.getKeyboardInput().dispatch(event, false);
  return nbox.getAutomation().getSubIdForDomElement(nbox.getEventManager().getFocus()?.getTargetElem?.() ?? null);
};
const [RIGHT, UP, DOWN, SPACE, ENTER, ESCAPE, ENTER_CELL, LEAVE_CELL] = [39, 38, 40, 32, 13, 27, 219, 221];

it('moves the keyboard focus between cells, into a cell and out again', () => {
  show({ nodes: [person('Ann', 'high', 'a'), person('Bob', 'high', 'a')] });
  // Focus wraps within the grid: the second RIGHT goes from column b back to a, and the first UP
  // goes from high, the top row, to low at the bottom.
  expect([press(RIGHT), press(RIGHT), press(UP), press(UP)]).toEqual([
    'cell[high,b]',
    'cell[high,a]',
    'cell[low,a]',
    'cell[high,a]',
  ]);
  // Within a cell the focus doesn't wrap: RIGHT on the last node stays there.
  expect([press(ENTER_CELL), press(RIGHT), press(RIGHT), press(LEAVE_CELL)]).toEqual([
    'node[0]',
    'node[1]',
    'node[1]',
    'cell[high,a]',
  ]);
});

it('moves the keyboard focus between lines of nodes, and selects the focused node', () => {
  show({ nodes: people(7, 'low', 'a'), rows: band('low'), columns: band('a') }, 560, 400);
  press(ENTER_CELL, { ctrlKey: true });
  const path = [press(DOWN, { ctrlKey: true }), press(RIGHT, { ctrlKey: true }), press(SPACE, { ctrlKey: true })];
  // The nodes stand in lines of three here, so DOWN leads from node 0 to node 3.
  expect(path).toEqual(['node[3]', 'node[4]', 'node[4]']);
  // Arrays are compared in full, so P4 has to be the only selected node, although the focus has
  // passed P0 and P3 before.
  expect(events.at(-1)).toMatchObject({ type: 'selection', selection: ['P4'] });
});

it('shows the overflow button in the last place of a full cell', () => {
  show({ nodes: people(10, 'low', 'a'), rows: [{ id: 'low' }], columns: [{ id: 'a' }] }, 560, 85);
  expect(drawnNodes()).toHaveLength(5);
  const [button] = nbox.getPicture()?.overflows.values() ?? [];
  // Six places in two lines of three hold five nodes and the button. Index 2 is the end of the
  // first line, right above the button, and index 4 is the node just before it in the second line.
  const [above, before] = [2, 4].map((index) => drawnNodes()[index]?.getTranslateX());
  expect([button?.getTranslateX(), button?.getTranslateY()]).toEqual([above, drawnNodes()[4]?.getTranslateY()]);
  expect(before).toBeLessThan(above ?? 0);
});

it('maximizes a full cell with its overflow button, and restores it with Escape', () => {
  show({ nodes: people(30, 'low', 'b') });
  const drawn = nbox.getPicture()?.nodes.size ?? 0;
  expect(drawn).toBeLessThan(30);
  const button = nbox.getAutomation().getDomElementForSubId('cell[low,b]#overflow');
  expect(nbox.getAutomation().getSubIdForDomElement(button ?? null)).toBe('cell[low,b]#overflow');
  // The key is the cell index, counted from the bottom row: row 0 times 2 columns plus column 1
  // gives 1 for the cell low, b.
  nbox.getPicture()?.overflows.get(1)?.handleDoubleClick();
  expect([options.maximizedRow, options.maximizedColumn, nbox.getPicture()?.nodes.size]).toEqual(['low', 'b', 30]);
  press(ESCAPE);
  // Restoring sets the option to null rather than removing it, and as many nodes as at the start
  // are drawn again.
  expect([options.maximizedRow, nbox.getPicture()?.nodes.size]).toEqual([null, drawn]);
});

it('opens and closes a group, and reports its members when it is selected', () => {
  const nodes = [person('Ann', 'low', 'a', 'x'), person('Bob', 'high', 'b', 'x'), person('Eve', 'low', 'b', 'y')];
  // The members of x lie in different cells, so their bubble belongs to no cell and its name is
  // groupNode[x] without a cell before it.
  show({ nodes, groupBehavior: 'acrossCells' });
  const [bubble] = nbox.getPicture()?.bubbles ?? [];
  expect(bubble?.getAriaLabel()).toContain('Group: x');
  nbox.getEventManager().ProcessSelectionEventHelper(bubble, false);
  // The event reports the ids of the members, not the id of the group.
  expect(events.at(-1)).toMatchObject({ type: 'selection', selection: ['Ann', 'Bob'] });
  // Needed before ENTER, so that the nodes in the opened group can appear as selected.
  options = { ...options, selection: ['Ann', 'Bob'] };
  press(ENTER);
  expect(nbox.getAutomation().getDialog()).toMatchObject({ label: 'x' });
  expect([...(nbox.getPicture()?.nodes.values() ?? [])].map((node) => node.isSelected())).toEqual([true, true]);
  expect([press(ENTER_CELL), press(ESCAPE)]).toEqual(['node[0]', 'groupNode[x]']);
  // A closed group counts as selected here because both of its members are in the selection.
  expect(nbox.getPicture()?.bubbles[0]?.isSelected()).toBe(true);
});

it('groups nodes without a category by their appearance, and closes an open group when grouping ends', () => {
  const nodeOf = (id: string, color: string, shape: string, team: string) => ({
    ...person(id, 'low', 'a'),
    color,
    indicatorIcon: { shape },
    categories: [team, id],
  });
  const nodes = [
    nodeOf('Ann', '#a00', 'star', 'North'),
    nodeOf('Bob', '#a00', 'star', 'North'),
    nodeOf('Eve', '#00a', 'star', ''),
  ];
  const grouped = { nodes, groupBehavior: 'withinCell', groupAttributes: ['color', 'indicatorIconShape'] } as const;
  show(grouped);
  const [bubble] = nbox.getPicture()?.bubbles ?? [];
  // Ann and Bob have the same color and shape, while Eve differs in color. Without a group
  // category the label consists of the shared categories: [North, Ann] and [North, Bob] have only
  // North in common.
  expect([bubble?.group.members, bubble?.getLabel()]).toEqual([[0, 1], 'North']);
  const name = nbox.getAutomation().getSubIdForDomElement(bubble?.getElem() ?? null) ?? '';
  expect(name).toBe('cell[low,a]#groupNode{color:#a00;indicatorIconShape:star}');
  expect(nbox.getAutomation().getDomElementForSubId(name)).toBe(bubble?.getElem());
  const locator = subIdToLocator(name, () => undefined);
  expect(nbox.getAutomation().getDomElementForSubId(locatorToSubId(locator, () => 0))).toBe(bubble?.getElem());
  bubble?.openDrawer();
  expect(nbox.getAutomation().getDialog()).toMatchObject({
    label: 'North',
    groupInfo: { color: '#a00', indicatorIconShape: 'star' },
  });
  // Has to be read before the next call of show, which replaces the options and with them the open
  // drawer.
  const { _drawer: openDrawer } = options;
  show({ ...grouped, nodes: [{ ...person('Kim', 'low', 'a'), color: '#a00' }] });
  const [nameless] = nbox.getPicture()?.bubbles ?? [];
  const middleOf = (node: Element | null | undefined) => {
    const { top = 0, height = 0 } = node?.getBoundingClientRect() ?? {};
    return top + height / 2;
  };
  // Kim has no categories at all, so there is nothing to join and the label is empty. The number
  // is then the only text, and has to stand in the middle of the bubble.
  expect(nameless?.getLabel()).toBe('');
  const [bubbleMiddle, numberMiddle] = [nameless?.getElem(), nameless?.getElem().querySelector('text')].map(middleOf);
  expect(Math.abs((numberMiddle ?? 0) - (bubbleMiddle ?? 0))).toBeLessThan(2);
  show({ ...grouped, groupBehavior: 'none', ...(openDrawer && { _drawer: openDrawer }) });
  // The drawer was passed in again while grouping is off, so the component itself has to report
  // that it is closed, which sets the option to null.
  expect([openDrawer, options._drawer]).toEqual([{ id: expect.any(String) }, null]);
});

it('opens a group over a maximized cell without hiding its label, in as many rows as it needs', () => {
  const large = { maximizedRow: 'low', maximizedColumn: 'a', cells: [{ row: 'low', column: 'a', label: 'Core' }] };
  // The drawer is open from the first render, without a click on a bubble.
  show({ nodes: people(25, 'low', 'a', 'x'), groupBehavior: 'withinCell', _drawer: { id: '0:x' }, ...large }, 760, 400);
  const { cells = [], drawer } = nbox.getPicture() ?? {};
  // Comparisons with NaN are false, so the test fails if the drawer or the label is missing.
  const top = (part: Element | null | undefined) => part?.getBoundingClientRect().top ?? Number.NaN;
  const name = [...(cells[0]?.getElem().querySelectorAll('text') ?? [])].find((text) => text.textContent === 'Core');
  expect(top(drawer?.getElem())).toBeGreaterThanOrEqual(name?.getBoundingClientRect().bottom ?? Number.NaN);
  const places = drawnNodes().map((node) => [node.getTranslateX(), node.getTranslateY()]);
  // Counts the distinct horizontal and vertical positions. In 4 columns, 25 nodes fill six rows
  // with 24 and need a seventh for the last one.
  expect([0, 1].map((axis) => new Set(places.map((place) => place[axis])).size)).toEqual([4, 7]);
});

it('dims nodes that are not highlighted, and counts those that are', () => {
  const nodes = [person('Ann', 'low', 'a', 'x'), person('Bob', 'low', 'a', 'x'), person('Eve', 'low', 'a', 'y')];
  const tagged = nodes.map((node) => ({ ...node, categories: [node.id === 'Ann' ? 'key' : 'none'] }));
  const cells = [{ row: 'low', column: 'a', showCount: 'on' }] as const;
  show({ nodes: tagged, cells, groupBehavior: 'withinCell', highlightedCategories: ['key'] });
  const [cell, bubbles] = [nbox.getPicture()?.cells[0], nbox.getPicture()?.bubbles ?? []];
  // The cell counts 1 of 3 nodes as highlighted. Bubble x shows only its highlighted member, Ann,
  // and y shows its full size but is dimmed. Sorting makes the result independent of the drawing
  // order.
  expect([textsOf(cell?.getElem()).toSorted(), bubbles.map((bubble) => bubble.getAlpha())]).toEqual([
    ['1', '1', '1/3', 'x', 'y'],
    [1, 0.2],
  ]);
  // The cell and the bubbles were fetched before this call, so their texts and opacity have to
  // change in place, without a new picture.
  nbox.highlight([]);
  expect([textsOf(cell?.getElem()).toSorted(), bubbles.map((bubble) => bubble.getAlpha())]).toEqual([
    ['1', '2', '3', 'x', 'y'],
    [1, 1],
  ]);
});

it('writes counts as the language does', async () => {
  const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));
  // Registered before the switch, so that the locale, which applies to the whole page, is also
  // reset when the test fails.
  onTestFinished(() => switchTo('en-US'));
  await switchTo('de-DE');
  show({ nodes: people(1234, 'low', 'a'), cellContent: 'counts' });
  const [cell] = nbox.getPicture()?.cells ?? [];
  const texts = [...textsOf(cell?.getElem()), cell?.getAriaLabel()];
  expect(texts).toEqual(['1.234', 'low, a. Size: 1.234']);
});

it('animates nodes to another cell, and then shows them there in order, with their number', async () => {
  const nodes = people(3, 'low', 'a');
  const cells = ['a', 'b'].map((column) => ({ row: 'low', column, showCount: 'on' as const }));
  show({ nodes, cells });
  // Otherwise a ready event of the first render could end the wait below before the animation has
  // run.
  events.length = 0;
  const moved = nodes.map((node) => ({ ...node, column: 'b' }));
  show({ nodes: moved, cells, animationOnDataChange: 'auto', animationDuration: 50 });
  await vi.waitFor(() => expect(events.map(({ type }) => type)).toContain('ready'));
  const [previousCell, cell] = nbox.getPicture()?.cells ?? [];
  expect([textsOf(previousCell?.getElem()), textsOf(cell?.getElem())]).toEqual([['0'], ['3', 'P0', 'P1', 'P2']]);
  // Searches the whole drawing, so a number left over from the animation would show up as a third
  // entry.
  expect(textsOf(drawing.host).filter((text) => /^\d$/.test(text ?? ''))).toEqual(['0', '3']);
  expect(drawnNodes().map((node) => node.getAlpha())).toEqual([1, 1, 1]);
});

it('selects a node that is pressed while it moves to another cell', () => {
  // The long duration keeps the node on its way while the test measures its position and presses
  // it there.
  const selectable: NBoxOptions = { selectionMode: 'single', animationOnDataChange: 'auto', animationDuration: 5000 };
  show({ ...selectable, nodes: people(1, 'low', 'a') });
  show({ ...selectable, nodes: people(1, 'high', 'b') });
  const { left = 0, top = 0 } = drawnNodes()[0]?.getElem().getBoundingClientRect() ?? {};
  const target = document.elementFromPoint(left + 5, top + 5);
  for (const type of ['pointerdown', 'click']) target?.dispatchEvent(new PointerEvent(type, { bubbles: true }));
  expect(events.at(-1)).toMatchObject({ type: 'selection', selection: ['P0'] });
});

it('finds a pressed overflow button again after new data has replaced it', () => {
  const nodes = people(40, 'low', 'a');
  // The suffix keeps ids unique across the two cells: P0 in one, P0b in the other.
  show({ nodes: [...nodes, ...people(40, 'low', 'b').map((node) => ({ ...node, id: `${node.label}b` }))] });
  const getOverflows = () => [...(nbox.getPicture()?.overflows.values() ?? [])];
  const shape = findShape(getOverflows()[1]);
  // Draws the same data again, which replaces the buttons. The shape was taken from the old button
  // and has to lead to the new one.
  show(options);
  expect(getOverflows()).toHaveLength(2);
  expect(shape && findCurrentNode(drawing.context.getStage(), shape)).toBe(getOverflows()[1]);
});

it('resets a maximized row that no longer exists, and shows a message if there is no grid', () => {
  show({ maximizedRow: 'gone', maximizedColumn: 'a' });
  // An unknown row makes the whole maximum invalid, so the column is reset too, although a exists.
  expect(events.filter(({ type }) => type === 'optionChange')).toMatchObject([
    { key: 'maximizedRow' },
    { key: 'maximizedColumn' },
  ]);
  show({ rows: [] });
  expect(drawing.host.textContent).toBe('Nothing to show');
  show({ nodes: [], emptyText: 'Not loaded' });
  expect(drawing.host.textContent).toBe('Not loaded');
});

it('scrolls with a finger that moves after a long press, and selects nothing', () => {
  // Only timeouts are faked, so that the long press needs no real waiting. Other timing, such as
  // animation frames, stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  Agent.setTouchDevice(true);
  // The component of beforeEach was created before the switch to touch, so a new one takes its
  // place in nbox.
  addNBox();
  show({ nodes: people(30, 'low', 'b'), maximizedRow: 'low', maximizedColumn: 'b' });
  const target = drawnNodes()[3]?.getTargetElem() ?? drawing.host;
  const { x, y } = target.getBoundingClientRect();
  const clientX = x + 20;
  const touch = (type: string, clientY: number) => {
    const finger = new Touch({ identifier: 1, target, clientX, clientY, pageX: clientX, pageY: clientY });
    // When a finger is lifted, it is no longer among the current touches, only among the changed
    // ones.
    const touches = type === 'touchend' ? [] : [finger];
    target.dispatchEvent(new TouchEvent(type, { touches, changedTouches: [finger], bubbles: true, cancelable: true }));
  };
  touch('touchstart', y + 5);
  vi.advanceTimersByTime(300);
  for (const distance of [10, 30, 50]) touch('touchmove', y + 5 - distance);
  touch('touchend', y - 45);
  vi.useRealTimers();
  // The finger travels 50 pixels upwards. The check asks for more than 20, which leaves room for a
  // distance that passes before scrolling starts.
  expect(target.getBoundingClientRect().y).toBeLessThan(y - 20);
  expect(events.filter(({ type }) => type === 'selection')).toEqual([]);
});

it('keeps the scroll position when new data arrives, also while a finger scrolls', () => {
  Agent.setTouchDevice(true);
  addNBox();
  const large = { maximizedRow: 'low', maximizedColumn: 'b' };
  // Renders new data and returns how far the first node lies above the top of the drawing. This
  // includes a fixed offset, so only differences between two results tell how far the content has
  // scrolled.
  const redraw = () => {
    const top = drawing.host.getBoundingClientRect().top;
    show({ nodes: people(60, 'low', 'b'), ...large });
    return top - (drawnNodes()[0]?.getElem().getBoundingClientRect().top ?? 0);
  };
  const start = redraw();
  const finger = putFingerDown(drawnNodes()[3]?.getTargetElem() ?? drawing.host);
  const moved = [300, 250, 200].map((y) => {
    finger.move(drawing.host, 0.5, y / 400);
    return redraw() - start;
  });
  finger.lift();
  const [first = 0, , last = 0] = moved;
  // Moving from 300 to 200 has to scroll by 100, with a tolerance of 5. Comparing two moves leaves
  // out where the finger was put down.
  expect(last - first).toBeCloseTo(100, -1);
  expect(redraw() - start).toBeCloseTo(last, 0);
  show({ nodes: people(2, 'low', 'b'), ...large });
  // Two nodes leave nothing to scroll, so the position returns to the start and stays there when
  // 60 nodes are back.
  expect(redraw()).toBeCloseTo(start, 0);
});

it('gives all icons the space that the first one needs, and clips larger ones', () => {
  const nodes = [{ width: 20, height: 20 }, { width: 90, height: 90 }, {}].map((size, index) => ({
    ...person(String(index), 'low', 'a'),
    label: 'Ann',
    icon: { source: 'data:,', ...size },
  }));
  show({ nodes });
  const icons = drawnNodes().map((node) => node.getElem().querySelector('image'));
  // The third icon has no size and gets the 20 of the first. The second keeps its 90 and is cut
  // off instead of being scaled down.
  expect(icons.map((icon) => icon?.getAttribute('width'))).toEqual(['20', '90', '20']);
  // The selector matches an element with a clip path inside another one that has one too, so a
  // single clip around an icon doesn't count.
  const areCut = icons.map((icon) => icon?.closest('[clip-path] [clip-path]') !== null);
  expect(areCut).toEqual([false, true, false]);
});

it('draws the pattern from a style sheet on avatars of its color', () => {
  // Encoding turns the double quotes of the SVG into %22, which would otherwise end the quoted url
  // in the style rule.
  const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg"/>')}`;
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(`.kx-nbox-node-initials-teal { background-image: url("${picture}") }`);
  document.adoptedStyleSheets.push(sheet);
  onTestFinished(() => {
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((each) => each !== sheet);
  });
  const icons = ['teal', 'red'].map((background) => ({ initials: 'AB', background }));
  show({ nodes: icons.map((icon, index) => ({ ...person(String(index), 'low', 'a'), icon })) });
  const pictures = drawnNodes().map((node) => node.getElem().querySelector('image')?.getAttribute('href'));
  expect(pictures).toEqual([picture, undefined]);
});

it.each([
  [{ subId: 'kx-nbox-overflow', row: '2', column: '1' }, 'cell[2,1]#overflow'],
  [{ subId: 'kx-nbox-group-node', row: '2', column: '1', groupCategory: 'x' }, 'cell[2,1]#groupNode[x]'],
  [{ subId: 'kx-nbox-group-node', groupCategory: 'x' }, 'groupNode[x]'],
  [{ subId: 'kx-nbox-node', id: 'i7' }, 'node[7]'],
  [{ subId: 'kx-nbox-dialog-close-button' }, 'dialog#closeButton'],
])('converts the locator %o to %s and back', (locator, subId) => {
  // The callbacks translate between node id and index, here i7 and 7, and matter only for the name
  // node[7]. The other names contain no index.
  expect(locatorToSubId(locator, () => 7)).toBe(subId);
  expect(subIdToLocator(subId, (index) => `i${index}`)).toEqual(locator);
});
