/*
 * Drives the tree view in a real browser and compares what the user and the application would see:
 * visible rows, the current row, expanded and selected keys, events and ARIA state. Most tests
 * build a tree with `show`, act by mouse, touch, keyboard or data event, and wait for `settle`
 * before they read the result through the small text and key helpers. These helpers reduce rows
 * and key sets to space-separated strings, so the order of rows and keys is checked too. All tests
 * share the observable `rows`, which `show` fills anew, while the tests of nested lists bring
 * their own markup.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { createWidget } from 'kxs/kxcomponentcore';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from 'kxs/kxdataprovider';
import { JsonTreeDataSource } from 'kxs/kxjsontreedatasource';
import { AllKeySetImpl, ExpandedKeySet, type KeySet, KeySetImpl, KeySetUtils } from 'kxs/kxkeyset';
import { Logger } from 'kxs/kxlogger';
import { observableArray } from 'kxs/kxobservable';
import { putFingerDown, useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxmenu';
import { TreeView } from 'kxs/kxtreeview';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

interface Row {
  readonly id: string;
  readonly children?: readonly Row[];
}

type Tree = HTMLElementTagNameMap['kx-tree-view'];

const page = useTestPage();
const { settle } = page;

// Spies on shared objects such as `Logger` would otherwise keep errors silent in later tests.
afterEach(() => vi.restoreAllMocks());

/**
 * A row without children gets no `children` property at all, rather than an empty array.
 * `row('Clare')` is `{ id: 'Clare' }`, a leaf, whereas `row('Kerry', row('Dingle'))` is a group.
 */
const row = (id: string, ...children: readonly Row[]): Row => (children.length > 0 ? { id, children } : { id });
const cork = row('Cork', row('Mallow', row('Park'), row('Mill')), row('Youghal'));
const rows = observableArray<Row>([]);

/**
 * Resets the shared rows first, so a test doesn't depend on what an earlier one left in them.
 * `properties` are spread last and thus replace the defaults, which is how a test supplies another
 * data source. The tree has settled when the promise resolves.
 */
async function show(properties: Partial<Tree> = {}): Promise<Tree> {
  rows.value = [cork, row('Kerry', row('Dingle')), row('Clare')];
  const tree = document.createElement('kx-tree-view');
  tree.ariaLabel = 'Places';
  // `Object(data)` turns null or undefined into an empty object, so reading `id` can't throw.
  const item = { renderer: ({ data }: { data: unknown }) => ({ insert: document.createTextNode(Object(data).id) }) };
  Object.assign(tree, { data: new ArrayTreeDataProvider(rows, { keyAttributes: 'id' }), item, ...properties });
  page.host.append(tree);
  await settle();
  return tree;
}

const textsIn = (tree: Tree) => [...tree.querySelectorAll<HTMLElement>('.kx-treeview-item-text')];
/**
 * Rows in collapsed groups may still be in the document, so the texts are filtered by visibility.
 * With only Cork expanded the result is "Cork Mallow Youghal Kerry Clare".
 */
const shownIn = (tree: Tree) =>
  textsIn(tree)
    .filter((text) => text.checkVisibility())
    .map((text) => text.textContent)
    .join(' ');
/**
 * Falls back to the tree itself if no row has exactly this text, which spares callers a check for
 * undefined. A mistyped name therefore shows up as a failed expectation and not as an error here.
 */
const textAt = (tree: Tree, name: string) => textsIn(tree).find((text) => text.textContent === name) ?? tree;
const iconAt = (tree: Tree, name: string) => textAt(tree, name).parentElement?.querySelector('ins') ?? tree;
/**
 * Keeps the order in which the set lists its keys, so expectations depend on the order of
 * selection. A missing set gives an empty string.
 */
const keysOf = (set: KeySet | null | undefined) => KeySetUtils.toArray(set ?? new KeySetImpl()).join(' ');

describe('the groups of a tree', () => {
  it('expand and collapse by icon and by keyboard, unless a listener cancels that', async () => {
    const tree = await show();
    const events: string[] = [];
    for (const type of ['kxBeforeExpand', 'kxExpand', 'kxBeforeCollapse', 'kxCollapse']) {
      tree.addEventListener(type, (event) => {
        events.push(`${type} ${event instanceof CustomEvent && event.detail.key}`);
        // Expanding and collapsing Kerry fires four events, which pass. The fifth is
        // `kxBeforeExpand` for Cork, and cancelling it must leave both the rows and the current
        // row as they were.
        if (events.length > 4) event.preventDefault();
      });
    }
    expect([shownIn(tree), tree.currentItem]).toEqual(['Cork Kerry Clare', 'Cork']);
    await userEvent.click(iconAt(tree, 'Kerry'));
    await settle();
    expect([shownIn(tree), tree.currentItem, keysOf(tree.expanded)]).toEqual([
      'Cork Kerry Dingle Clare',
      'Kerry',
      'Kerry',
    ]);
    await userEvent.keyboard('{ArrowRight}{ArrowLeft}{ArrowLeft}');
    await settle();
    expect([shownIn(tree), tree.currentItem, keysOf(tree.expanded)]).toEqual(['Cork Kerry Clare', 'Kerry', '']);
    expect(events).toEqual(['kxBeforeExpand Kerry', 'kxExpand Kerry', 'kxBeforeCollapse Kerry', 'kxCollapse Kerry']);
    await userEvent.click(iconAt(tree, 'Cork'));
    await settle();
    expect([shownIn(tree), tree.currentItem]).toEqual(['Cork Kerry Clare', 'Kerry']);
  });

  it('fetch their rows when expanded, also after a failure and after a refresh', async () => {
    const logged = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const tree = await show();
    const provider = tree.data;
    if (!(provider instanceof ArrayTreeDataProvider)) throw new Error('The tree lost its data.');
    const fetched = vi.spyOn(provider, 'getChildDataProvider');
    // Only the first call throws. The second round reaches the real method again, so the same
    // click succeeds after the failure.
    fetched.mockImplementationOnce(() => {
      throw new Error('Offline');
    });
    const events: unknown[] = [];
    for (const _round of [1, 2]) {
      await userEvent.click(iconAt(tree, 'Kerry'));
      await settle();
      // A failed load empties the status text, and a successful one announces the row. That gives
      // an empty string in round one and "Kerry is loaded" in round two.
      events.push(tree.querySelector('[role=status]')?.textContent);
    }
    expect(events).toEqual(['', 'Kerry is loaded']);
    expect([shownIn(tree), logged.mock.calls.length]).toEqual(['Cork Kerry Dingle Clare', 1]);
    provider.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set(['Kerry', 'Cork']) }));
    // Added after the first refresh was dispatched, so that refresh still leaves Kerry expanded.
    // The second refresh meets the listener from the start, and Kerry stays collapsed because its
    // renewed expansion is cancelled.
    tree.addEventListener('kxBeforeExpand', (event) => event.preventDefault());
    await settle();
    expect(shownIn(tree)).toBe('Cork Kerry Dingle Clare');
    provider.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set(['Kerry']) }));
    await settle();
    expect(shownIn(tree)).toBe('Cork Kerry Clare');
  });

  it('end up in the last requested state, even if that changes during an animation', async () => {
    const tree = await show();
    // Listening has to begin before `expanded` is set, or the start of the animation could be
    // missed. The second assignment then arrives while the first change is still in progress.
    const animationStarted = new Promise((resolve) => tree.addEventListener('kxAnimateStart', resolve, { once: true }));
    tree.expanded = new ExpandedKeySet(['Kerry', 'Cork']);
    await animationStarted;
    tree.expanded = new ExpandedKeySet(['Cork']);
    await vi.waitFor(() => expect(shownIn(tree)).toBe('Cork Mallow Youghal Kerry Clare'));
    await settle();
    expect([shownIn(tree), keysOf(tree.expanded)]).toEqual(['Cork Mallow Youghal Kerry Clare', 'Cork']);
  });

  it('update when the data changes, together with the selection and the current row', async () => {
    const tree = await show({ selectionMode: 'multiple', expanded: new ExpandedKeySet().addAll() });
    tree.selection = ['Dingle', 'Youghal'];
    // A plain click selects Dingle alone and makes it the current row. Youghal is then added
    // again, so that one selected row disappears with the next change of data and one remains.
    await userEvent.click(textAt(tree, 'Dingle'));
    tree.selected = tree.selected?.add(['Youghal']);
    // Dingle vanishes, so its key leaves the selection and the current row moves to the nearest
    // previous row, Kerry. Ennis is visible at once, because the expanded set covers all keys.
    rows.value = [cork, row('Kerry'), row('Clare', row('Ennis'))];
    await settle();
    expect([shownIn(tree), tree.currentItem, keysOf(tree.selected), tree.selection]).toEqual([
      'Cork Mallow Park Mill Youghal Kerry Clare Ennis',
      'Kerry',
      'Youghal',
      ['Youghal'],
    ]);
    expect(textAt(tree, 'Kerry').closest('li')?.ariaExpanded).toBeNull();
    // Cork moves below Kerry with its whole subtree. Youghal must stay selected, since its key
    // still exists, only one level deeper.
    rows.value = [row('Kerry', cork), row('Clare', row('Ennis'))];
    await settle();
    expect([shownIn(tree), keysOf(tree.selected)]).toEqual([
      'Kerry Cork Mallow Park Mill Youghal Clare Ennis',
      'Youghal',
    ]);
  });

  it('exist only while they have child rows, even if the provider reports only the changes to the child rows', async () => {
    const tree = await show();
    const provider = tree.data;
    if (!(provider instanceof ArrayTreeDataProvider)) throw new Error('The tree lost its data.');
    // The same description serves for adding and for removing. Its `parentKeys` name Clare, while
    // `rows` itself never changes, so the tree learns of the new child from the event alone.
    const ennis = { keys: new Set(['Ennis']), data: [row('Ennis')], metadata: [{ key: 'Ennis' }], indexes: [0] };
    const part = { ...ennis, parentKeys: ['Clare'] };
    vi.spyOn(provider, 'getChildDataProvider').mockImplementation(
      (key) => new ArrayDataProvider<Row>(key === 'Clare' ? [row('Ennis')] : [], { keyAttributes: 'id' }),
    );
    provider.dispatchEvent(new DataProviderMutationEvent({ add: part }));
    await settle();
    await userEvent.click(iconAt(tree, 'Clare'));
    await settle();
    expect([shownIn(tree), keysOf(tree.expanded)]).toEqual(['Cork Kerry Clare Ennis', 'Clare']);
    provider.dispatchEvent(new DataProviderMutationEvent({ remove: part }));
    await settle();
    // Once its last child is gone, Clare must lose its expanded key as well as its `aria-expanded`
    // attribute, because it's a leaf again.
    const clare = textAt(tree, 'Clare').closest('li');
    expect([shownIn(tree), keysOf(tree.expanded), clare?.ariaExpanded]).toEqual(['Cork Kerry Clare', '', null]);
  });
});

it('fetches the rows of a group again if they changed in the meantime, and rejects duplicate keys', async () => {
  const logged = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const tree = await show();
  const provider = tree.data;
  if (!(provider instanceof ArrayTreeDataProvider)) throw new Error('The tree lost its data.');
  let name = 'Dingle';
  const children = new ArrayDataProvider<Row>([]);
  vi.spyOn(children, 'fetchFirst').mockImplementation((fetchParameters = {}) => {
    // The name is read when the fetch starts, not when its result is delivered. A fetch that began
    // before the refresh therefore still brings Dingle, and the tree must end up with Tralee from
    // the later one.
    const value = { fetchParameters, data: [row(name)], metadata: [{ key: name }] };
    return { [Symbol.asyncIterator]: () => ({ next: async () => ({ value, done: true }) }) };
  });
  vi.spyOn(provider, 'getChildDataProvider').mockReturnValue(children);
  tree.expanded = new ExpandedKeySet(['Kerry']);
  name = 'Tralee';
  provider.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set(['Kerry']) }));
  await settle();
  expect(shownIn(tree)).toBe('Cork Kerry Tralee Clare');
  // Each group gets its children from the same mocked provider, so expanding Cork now yields a row
  // Kerry, whose key already exists at the top level. The tree must log the error and keep its
  // rows.
  name = 'Kerry';
  await userEvent.click(iconAt(tree, 'Cork'));
  await settle();
  expect(shownIn(tree)).toBe('Cork Kerry Tralee Clare');
  expect(String(logged.mock.lastCall?.[1])).toContain('nodes should not have duplicated keys: Kerry');
});

describe('selecting', () => {
  type Step = (tree: Tree) => Promise<void>;
  const click = (name: string, ...modifiers: ('Shift' | 'ControlOrMeta')[]): Step => {
    return (tree) => userEvent.click(textAt(tree, name), { modifiers });
  };
  // Keys go to whatever has the focus, so such a step depends on the row that the previous step
  // reached.
  const press =
    (keys: string): Step =>
    () =>
      userEvent.keyboard(keys);
  // The selection recognises touch by the `pointerType` of the click event, so the event is built
  // by hand instead of being produced by a mouse click.
  const tap = (name: string): Step => {
    const init = { pointerType: 'touch', bubbles: true };
    return async (tree) => void textAt(tree, name).dispatchEvent(new PointerEvent('click', init));
  };
  const tick = (name: string): Step => {
    return (tree) => userEvent.click(textAt(tree, name).parentElement?.querySelector('input') ?? tree);
  };

  // Each step lists the keys expected after it, and steps build on each other. In the mode
  // "multiple", ticking Clare makes it the start of the next range, so a click on Kerry with Shift
  // gives "Clare Kerry" and drops Cork. In the mode "leafOnly", clicking Cork selects Park, Mill
  // and Youghal, though the first two are hidden, and tapping Cork later deselects all three.
  it.each<[string, Tree['selectionMode'], readonly (readonly [Step, string])[]]>([
    [
      'one row',
      'single',
      [
        [click('Kerry'), 'Kerry'],
        [click('Kerry'), 'Kerry'],
        [press(' '), ''],
        [tap('Clare'), 'Clare'],
        [tap('Clare'), ''],
        [press('{Control>}a{/Control}'), ''],
      ],
    ],
    [
      'several rows',
      'multiple',
      [
        [click('Kerry'), 'Kerry'],
        [click('Clare', 'ControlOrMeta'), 'Kerry Clare'],
        [tap('Kerry'), 'Clare'],
        [click('Cork'), 'Cork'],
        [click('Kerry', 'Shift'), 'Cork Mallow Youghal Kerry'],
        [click('Cork'), 'Cork'],
        [press('{Shift>}{ArrowDown}{/Shift}'), 'Cork Mallow'],
        [press('{Shift>}{ArrowUp}{/Shift}'), 'Cork'],
        [tick('Clare'), 'Cork Clare'],
        [click('Kerry', 'Shift'), 'Clare Kerry'],
        [tick('Cork'), 'Clare Kerry Cork'],
        [press('{ArrowDown} '), 'Mallow'],
      ],
    ],
    [
      'only leaves',
      'leafOnly',
      [
        [click('Cork'), 'Park Mill Youghal'],
        [tick('Mallow'), 'Youghal'],
        [tap('Mallow'), 'Youghal Park Mill'],
        [tap('Cork'), ''],
        [press('{Control>}a{/Control}'), 'Park Mill Youghal Dingle Clare'],
      ],
    ],
  ])('%s works by click, tap and keyboard', async (_name, selectionMode, steps) => {
    const tree = await show({ selectionMode, expanded: new ExpandedKeySet(['Cork']) });
    const seen: string[] = [];
    for (const [step] of steps) {
      await step(tree);
      await settle();
      seen.push(keysOf(tree.selected));
      // The array `selection` and the key set `selected` are two views of one selection and must
      // agree after every step.
      expect(tree.selection).toEqual(KeySetUtils.toArray(tree.selected ?? new KeySetImpl()));
    }
    expect(seen).toEqual(steps.map(([, keys]) => keys));
  });

  it('a range begins at the row that was clicked last, also after the data has changed', async () => {
    const tree = await show({ selectionMode: 'multiple' });
    await click('Cork')(tree);
    // Sligo now comes before Cork. The range must still begin at Cork, which works because its
    // start is remembered by key and not by position.
    rows.value = [row('Sligo'), ...rows.value];
    await settle();
    await click('Clare', 'Shift')(tree);
    expect(keysOf(tree.selected)).toBe('Cork Kerry Clare');
  });

  it('in the mode "leafOnly" also marks parents, and doesn\'t support changes to the data', async () => {
    const logged = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    // Kerry is a parent, so its key is dropped and "Dingle Park" remains. Its box is ticked
    // nonetheless, because its only leaf is selected, while Cork has one of three leaves and is
    // partly ticked.
    const tree = await show({ selectionMode: 'leafOnly', selected: new KeySetImpl(['Kerry', 'Dingle', 'Park']) });
    const statesIn = () =>
      ['Cork', 'Kerry', 'Clare'].map((name) => {
        const box = textAt(tree, name).parentElement?.querySelector('input');
        return box?.indeterminate ? 'some' : box?.checked;
      });
    expect([keysOf(tree.selected), statesIn()]).toEqual(['Dingle Park', ['some', true, false]]);
    tree.selected = new AllKeySetImpl();
    await settle();
    expect([tree.selection?.length, statesIn()]).toEqual([5, [true, true, true]]);
    // Cork is again ignored as a parent, which leaves Mill. The change of data that follows is
    // only logged, and Kerry and Clare are still expected with unticked boxes.
    tree.selection = ['Cork', 'Mill'];
    rows.value = [cork];
    await settle();
    expect([keysOf(tree.selected), statesIn()]).toEqual(['Mill', ['some', false, false]]);
    expect(logged).toHaveBeenCalledWith('Mutations are not supported in selectionMode: leafOnly  ');
  });
});

it('turns nested lists into a tree, and restores them', async () => {
  const markup = '<li id="cork">Cork<ul><li>Mallow</li></ul></li><li>Kerry</li>';
  const tree = await page.show(`<kx-tree-view aria-label="Places"><ul>${markup}</ul></kx-tree-view>`);
  await userEvent.click(iconAt(tree, 'Cork'));
  await settle();
  expect([shownIn(tree), keysOf(tree.expanded)]).toEqual(['Cork Mallow Kerry', 'cork']);
  const icon = iconAt(tree, 'Cork');
  // The icon and its locator must convert into each other in both directions.
  expect(tree.getSubIdByNode(icon)).toEqual({ subId: 'kx-treeview-disclosure', key: 'cork' });
  expect(tree.getNodeBySubId({ subId: 'kx-treeview-disclosure', key: 'cork' })).toBe(icon);
  expect(tree.getContextByNode(icon)).toMatchObject({ key: 'cork', index: 0, leaf: false, depth: 1, parentKey: null });
  const list = tree.querySelector('ul');
  tree.remove();
  await settle();
  expect(list?.innerHTML).toBe(markup);
});

it('restores nested lists when it is destroyed on a plain element', async () => {
  const markup = '<ul><li id="cork">Cork<ul><li>Mallow</li></ul></li><li>Kerry</li></ul>';
  const element = await page.show(markup);
  const widget = createWidget(TreeView, element, {});
  await settle();
  expect(element.role).toBe('tree');
  widget.destroy();
  // Checked without waiting, so `destroy` has to restore the markup synchronously. The comparison
  // includes the outer list, from which the role must be gone too.
  expect(page.host.innerHTML).toBe(markup);
});

it('opens its menu only for rows, and not in their text fields', async () => {
  const menu = '<kx-menu slot="contextMenu"><kx-option value="call">Call</kx-option></kx-menu>';
  const tree = await page.show(
    `<kx-tree-view><ul><li>Cork <input></li><li id="kerry">Kerry</li></ul>${menu}</kx-tree-view>`,
  );
  // Makes the tree taller than its two rows, so that the click at a height of 250 pixels hits
  // empty space.
  tree.style.blockSize = '300px';
  const isOpen = () => page.find('kx-menu').checkVisibility();
  await userEvent.click(tree, { button: 'right', position: { x: 50, y: 250 } });
  await userEvent.click(page.find('kx-tree-view input'), { button: 'right' });
  await settle();
  expect([isOpen(), document.activeElement]).toEqual([false, page.find('kx-tree-view input')]);
  await userEvent.click(textAt(tree, 'Kerry'), { button: 'right' });
  await settle();
  expect([isOpen(), tree.currentItem]).toEqual([true, 'kerry']);
  await userEvent.keyboard('{Escape}');
  await settle();
});

it('accepts legacy tree sources, and follows their changes', async () => {
  const source = new JsonTreeDataSource([{ id: 'Cork', children: [{ id: 'Mallow' }] }, { id: 'Kerry' }]);
  const tree = await show({ data: source, expanded: new ExpandedKeySet(['Cork']) });
  expect([shownIn(tree), textAt(tree, 'Kerry').closest('li')?.ariaExpanded]).toEqual(['Cork Mallow Kerry', null]);
  // Kerry moves from the top level into Cork, ahead of Mallow, and stays visible because Cork is
  // expanded.
  source.move('Kerry', 'Mallow', 'before');
  await settle();
  expect(shownIn(tree)).toBe('Cork Kerry Mallow');
});

it('tells the application which row is dragged, and where it would land', async () => {
  const events: unknown[] = [];
  // Flattens an event and the values of its detail into one list that starts with the event type.
  const record = (event: Event, detail: object = {}) => events.push([event.type, ...Object.values(detail).flat()]);
  const nameOf = (value: unknown) => (value instanceof Element ? value.querySelector('div div')?.textContent : value);
  const items = { dataTypes: 'text/places' };
  const dnd = { drag: { items: { ...items, dragStart: record } }, drop: { items: { ...items, drop: record } } };
  const tree = await show({ dnd, expanded: new ExpandedKeySet(['Kerry']) });
  // Only timeouts are faked, so the long press that starts a drag takes no real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const places = [
    ['Cork', 0.1],
    ['Cork', 0.5],
    ['Cork', 0.9],
    ['Kerry', 0.9],
  ] as const;
  for (const [name, heightShare] of places) {
    const from = textAt(tree, 'Clare');
    const finger = putFingerDown(from);
    vi.advanceTimersByTime(350);
    finger.move(from, 0.5, 1.5);
    finger.move(textAt(tree, name).parentElement ?? tree, 0.5, heightShare);
    finger.lift();
  }
  // Comes before the expectation, so that a mismatch there doesn't leave later tests with fake
  // timers.
  vi.useRealTimers();
  // Each drag first records its start, and then the drop.
  const landed = events.filter((_, at) => at % 2 === 1).map((each) => [each].flat().map(nameOf));
  // The height within the target decides: 0.1 means before, 0.5 inside and 0.9 after. For the
  // expanded Kerry, 0.9 means the first place among its children, since that is where a row below
  // it would appear.
  expect(landed).toEqual([
    ['drop', 'Cork', 'before'],
    ['drop', 'Cork', 'inside'],
    ['drop', 'Cork', 'after'],
    ['drop', 'Kerry', 'first'],
  ]);
});
