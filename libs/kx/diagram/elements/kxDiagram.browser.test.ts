/*
 * Checks the diagram element in a real page, from templates and data providers to renderers, child
 * loading and keyboard focus. The tests share one page and a simple `layout`. A test typically
 * shows a diagram, waits until the page has settled, and reaches the drawn `Diagram` through
 * `getDiagramOf` to toggle, zoom or select. Results are then read from the DOM or from the
 * diagram's own lists, so a wait left out would compare an unfinished drawing.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { createWidget } from 'kxs/kxcomponentcore';
import { type DiagramLayoutContext, KxDiagram, type KxDiagramElement } from 'kxs/kxdiagram';
import { Diagram } from 'kxs/kxdiagram-toolkit';
import 'kxs/kxgauge';
import { expect, it, vi } from 'vitest';
import { findOwner } from '../../plx/scene/owners.ts';
import { useTestPage } from '../../testing/page.testing.ts';
import { isThresholdBetween } from './itemTemplates.ts';

const page = useTestPage();

/**
 * Places top-level nodes in a row and the children of a container in a column. The node at index 2
 * gets x = 200, and its second child gets y = 40 inside it. Links get a fixed line, since no test
 * here looks at their course.
 */
function layout(context: DiagramLayoutContext): void {
  for (let index = 0; index < context.getNodeCount(); index++) {
    const node = context.getNodeByIndex(index);
    node?.setPosition({ x: index * 100, y: 0 });
    for (const [at, child] of (node?.getChildNodes() ?? []).entries()) child.setPosition({ x: 0, y: at * 40 });
  }
  for (let index = 0; index < context.getLinkCount(); index++) context.getLinkByIndex(index)?.setPoints([0, 0, 99, 0]);
}

/** Returns the diagram that has drawn the element's content. */
function getDiagramOf(element: Element): Diagram {
  // Starts at a drawn rectangle, asks which scene object owns it, and climbs through the parents.
  // This needs a finished drawing: without a rectangle there is no owner, and the function throws.
  let node = findOwner(element.querySelector('svg g rect'));
  while (node && !(node instanceof Diagram)) node = node.getParent();
  if (!node) throw new Error('Nothing is drawn');
  return node;
}

// A level is the number of thresholds at or below the zoom: 0.4 has level 0, 0.6 and 0.9 have 1,
// and 1 has 2. The third row shows that reaching a threshold exactly counts as passing it.
it.each([
  [0.4, 0.6, true],
  [0.6, 0.9, false],
  [0.9, 1, true],
  [1, 0.2, true],
])('detects whether zooming from %d to %d passes 0.5 or 1: %s', (oldZoom, zoom, isPassed) => {
  expect(isThresholdBetween([0.5, 1], zoom, oldZoom)).toBe(isPassed);
});

it("draws rows with templates, and updates the templates when an item's state changes", async () => {
  const nodes = new ArrayTreeDataProvider(
    [
      { id: 'A', name: 'North', children: [{ id: 'a', name: 'Depot' }] },
      { id: 'B', name: 'South' },
    ],
    { keyAttributes: 'id' },
  );
  const links = new ArrayDataProvider([{ id: 1, from: 'A', to: 'B' }], { keyAttributes: 'id' });
  // Collects the ids from `kxExpand`, to show that opening a container is reported once and with
  // its own id.
  const opened: unknown[] = [];
  await page.bind(
    `<kx-diagram node-data="[[nodes]]" link-data="[[links]]" layout="[[layout]]" zooming="auto" panning="auto"
        min-zoom="0.1" max-zoom="2" selection-mode="single" on-kx-expand="[[expand]]">
      <template slot="nodeTemplate" data-kx-as="node">
        <kx-diagram-node short-desc="[[node.data.name]]"></kx-diagram-node>
      </template>
      <template slot="linkTemplate" data-kx-as="link">
        <kx-diagram-link start-node="[[link.data.from]]" end-node="[[link.data.to]]"></kx-diagram-link>
      </template>
      <template slot="nodeContentTemplate" data-kx-as="item" data-kx-zoom-thresholds="[0.5, 1]">
        <svg width="60" height="20"><rect width="60" height="20"></rect>
          <text><kx-bind-text value="[[item.itemData.name + ' ' + item.state.zoom + ' ' + item.state.selected]]"></kx-bind-text></text>
        </svg>
      </template>
    </kx-diagram>`,
    { nodes, links, layout, expand: ({ detail }: CustomEvent) => opened.push(detail.nodeId) },
  );
  await page.settle();
  const element = page.host.querySelector('kx-diagram');
  if (!element) throw new Error('There is no diagram');
  const diagram = getDiagramOf(element);
  const textOf = (id: string) => diagram.getNodeById(id)?.getElem().querySelector('text')?.textContent?.trim();
  expect([textOf('A'), textOf('B'), diagram.GetAllLinks()]).toEqual(['North 1 false', 'South 1 false', [1]]);
  const canvas = diagram.getPanZoomCanvas();
  // The text shows the zoom that the template last received. From 1 to 0.9 the threshold 1 is
  // passed, so 0.9 appears. From 0.9 to 0.6 none is passed and the text stays. At 0.4 the
  // threshold 0.5 has been passed.
  for (const [zoom, drawnZoom] of [
    [0.9, 0.9],
    [0.6, 0.9],
    [0.4, 0.4],
  ] as const) {
    canvas?.zoomTo(zoom);
    expect(textOf('B')).toBe(`South ${drawnZoom} false`);
  }
  // Selection updates the template at once, so the text is read without waiting for the page.
  diagram.getNodeById('B')?.setSelected(true);
  expect(textOf('B')).toMatch(/ true$/);

  diagram.toggle('A');
  await page.settle();
  await expect.poll(() => textOf('a')).toMatch(/^Depot/);
  // The comparison with 'all' comes first because that value is a string without the key set's
  // `has`.
  expect([opened, element.expanded !== 'all' && element.expanded?.has('A')]).toEqual([['A'], true]);

  // Counted while A is open. The two toggles below close and reopen it, so an equal count at the
  // end means that the redrawn templates have left no extra elements behind.
  const count = element.querySelectorAll('*').length;
  for (const _ of ['closed', 'open']) {
    diagram.toggle('A');
    await page.settle();
  }
  expect(element.querySelectorAll('*')).toHaveLength(count);
});

it('reserves space in the node for a visualization in its template, even after a redraw', async () => {
  const nodes = new ArrayDataProvider([{ id: 'A' }, { id: 'B' }], { keyAttributes: 'id' });
  const widths: (number | undefined)[] = [];
  // Records the widths of both nodes at the start of a layout, before anything is positioned. Two
  // layouts therefore give four entries.
  const measure = (context: DiagramLayoutContext) => {
    widths.push(...['A', 'B'].map((id) => context.getNodeById(id)?.getBounds()?.w));
    layout(context);
  };
  await page.bind(
    `<kx-diagram node-data="[[nodes]]" layout="[[layout]]">
      <template slot="nodeContentTemplate" data-kx-as="item">
        <kx-status-meter-gauge value="40"></kx-status-meter-gauge>
      </template>
    </kx-diagram>`,
    { nodes, layout: measure },
  );
  await page.settle();
  const element = page.host.querySelector('kx-diagram');
  if (!element) throw new Error('There is no diagram');
  // Excludes rectangles, since gauges add one when the pointer is over them.
  const countAll = () => element.querySelectorAll(':not(rect)').length;
  const count = countAll();
  const countPaths = () =>
    ['A', 'B'].map((id) => getDiagramOf(element).getNodeById(id)?.getElem().querySelectorAll('path').length);
  const pathCounts = countPaths();
  // Has to be checked first: if both nodes were missing, the next line would compare undefined
  // with undefined and pass.
  expect(pathCounts[0]).toBeGreaterThan(0);
  expect(pathCounts[1]).toBe(pathCounts[0]);
  // A new function with the same behavior is a different value for the option, which makes the
  // diagram lay out its nodes again.
  element.layout = (context) => measure(context);
  await page.settle();
  expect([countPaths(), countAll()]).toEqual([pathCounts, count]);
  const [width] = widths;
  expect(width).toBeGreaterThan(0);
  // Equal widths in both layouts show that the gauge's space was known when the layout ran. The
  // length also shows that there was no additional layout.
  expect(widths).toEqual([width, width, width, width]);
});

it('loads nodes, links and child nodes, and keeps a container closed when a listener prevents opening it', async () => {
  const properties: Partial<KxDiagramElement> = {
    layout,
    // Covers three ways to supply data: a function that returns a promise, a plain promise for the
    // links, and a function with a direct result for the children. B lists its children as empty,
    // while A leaves them to `childData`.
    nodes: () => Promise.resolve([{ id: 'A' }, { id: 'B', nodes: [] }]),
    links: Promise.resolve([]),
    childData: ({ id }) => (id === 'A' ? [{ id: 'a', nodes: [] }] : []),
  };
  const element = await page.show('<kx-diagram></kx-diagram>', properties);
  await page.settle();
  const diagram = getDiagramOf(element);
  // Aborting the signal removes the listener, so the first toggle is prevented and the second one
  // isn't.
  const veto = new AbortController();
  element.addEventListener('kxBeforeExpand', (event) => event.preventDefault(), { signal: veto.signal });
  diagram.toggle('A');
  await page.settle();
  expect(diagram.GetAllNodes()).toEqual(['A', 'B']);
  veto.abort();
  diagram.toggle('A');
  await page.settle();
  // The child is listed right after its container, before the next top-level node.
  expect(diagram.GetAllNodes()).toEqual(['A', 'a', 'B']);
});

it("a diagram that is created in code draws the application's own objects, with the application's own renderer", async () => {
  const host = document.createElement('div');
  Object.assign(host.style, { width: '300px', height: '300px' });
  page.host.append(host);
  const people = [{ id: 'x7', name: 'Ada' }];
  const widget = createWidget(KxDiagram, host, {
    layout,
    nodes: () => people,
    // The comparison by identity yields 'Ada' only if the function receives the application's own
    // object. A copy would be labelled 'Nobody'.
    nodeProperties: (person: unknown) => ({ id: 1, label: person === people[0] ? 'Ada' : 'Nobody' }),
  });
  await page.settle();
  expect([host.querySelectorAll('circle').length, host.textContent]).toEqual([1, 'Ada']);
  const draw = () => document.createElementNS('http://www.w3.org/2000/svg', 'ellipse');
  // The second round takes the renderer away again. Its count of 0 shows that the copy in
  // `nodeContent` goes too, instead of living on after the option is null.
  for (const [renderer, count] of [
    [draw, 1],
    [null, 0],
  ] as const) {
    widget.option('renderer', renderer);
    await page.settle();
    expect(host.querySelectorAll('ellipse')).toHaveLength(count);
  }
  widget.destroy();
});

it("draws the application's own objects in an element, and passes hover states to the application's renderer", async () => {
  const insert = () => document.createElementNS('http://www.w3.org/2000/svg', 'ellipse');
  const people = [
    { id: 1, key: 'x7' },
    { id: 2, key: 'x8' },
  ];
  const connections = [{ id: 'tie', from: 'x7' }];
  const hoverRenderer = vi.fn(() => ({ preventDefault: true }));
  const element = await page.show('<kx-diagram></kx-diagram>', {
    layout,
    nodes: people,
    links: connections,
    // The ids of the nodes come from `key`, and the link refers to those ids rather than to the
    // numbers in `id`. `Object(item)` gives access to the fields of an unknown value without a
    // cast.
    nodeProperties: (item: unknown) => ({ id: Object(item).key }),
    linkProperties: (item: unknown) => ({ id: 1, startNode: Object(item).from, endNode: 'x8' }),
    selectionMode: 'single',
    // Returns the drawing inside an object under `insert`, while the test before returns the
    // element itself.
    renderer: () => ({ insert: insert() }),
    hoverRenderer,
  });
  const [drawn] = element.querySelectorAll('ellipse');
  expect([element.querySelectorAll('ellipse').length, element.querySelectorAll('circle').length]).toEqual([2, 0]);
  drawn?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  // The context carries the converted id 'x7' together with the object from the application's
  // list.
  expect(hoverRenderer).toHaveBeenCalledWith(expect.objectContaining({ id: 'x7', data: people[0] }));
});

it('opens a container as soon as its nodes can be loaded, even after several failures', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // Counts down with each load: at 2 and 1 the promise is rejected, and at 0 the child is
  // returned.
  let failures = 2;
  const childData = () => (failures-- > 0 ? Promise.reject(new Error('offline')) : [{ id: 'a', nodes: [] }]);
  const diagram = getDiagramOf(
    await page.show('<kx-diagram></kx-diagram>', { layout, nodes: [{ id: 'A' }], childData }),
  );
  // One toggle per round must be one attempt to open. If a failed container counted as open, the
  // second toggle would close it and the third would fail to show the child.
  for (const expectedIds of [['A'], ['A'], ['A', 'a']]) {
    diagram.toggle('A');
    await page.settle();
    expect(diagram.GetAllNodes()).toEqual(expectedIds);
  }
  log.mockRestore();
});

it('keeps labels at their nodes when the text direction of the page changes, and after a redraw', async () => {
  const root = document.documentElement;
  const placeLabel = (context: DiagramLayoutContext) => {
    const node = context.getNodeById('A');
    node?.setPosition({ x: 0, y: 0 });
    // Subtracting the label's own x puts its left edge at 30 wherever its origin lies. With bounds
    // starting at -12 the position is 42, and 42 - 12 = 30.
    node?.setLabelPosition({ x: 30 - (node.getLabelBounds()?.x ?? 0), y: 0 });
  };
  const place = vi.fn(placeLabel);
  const element = await page.show('<kx-diagram></kx-diagram>', { layout: place, nodes: [{ id: 'A', label: 'North' }] });
  const offset = () => {
    const [icon, label] = ['circle', 'text'].map(
      (tag) => element.querySelector(tag)?.getBoundingClientRect().left ?? 0,
    );
    return Math.round((label ?? 0) - (icon ?? 0));
  };
  expect(offset()).toBe(30);
  try {
    root.dir = 'rtl';
    expect(offset()).toBe(30);
    // Forgets the first layout, so that the wait below ends only with the one caused by the new
    // width. The page reacts to a resize later, not during the assignment.
    place.mockClear();
    element.style.width = '250px';
    await vi.waitFor(() => expect(place).toHaveBeenCalled());
    await page.settle();
    expect([offset(), element.querySelector('text')?.getAttribute('text-anchor')]).toEqual([30, null]);
  } finally {
    // The direction belongs to the whole document, so it has to be reset even if an expectation
    // fails.
    root.dir = '';
  }
});

it('reports the focused item to screen readers after a container opens, and after the item is removed', async () => {
  // B comes first and lies at x = 0, with A at x = 100. The right arrow therefore moves the focus
  // from B to A.
  const nodes = [{ id: 'B' }, { id: 'A', nodes: [{ id: 'a' }] }];
  const element = await page.show('<kx-diagram></kx-diagram>', { layout, nodes });
  const press = (key: string, keyCode: number, isWithModifiers = false) =>
    element.dispatchEvent(
      new KeyboardEvent('keydown', {
        key,
        keyCode,
        ctrlKey: isWithModifiers,
        shiftKey: isWithModifiers,
        bubbles: true,
      }),
    );
  const getActiveDescendant = () => document.getElementById(element.getAttribute('aria-activedescendant') ?? '');
  // Looks the node up anew at each call, because opening a container or replacing the nodes can
  // draw it with another element.
  const elementOf = (id: string) => getDiagramOf(element).getNodeById(id)?.getElem();
  element.focus();
  press('ArrowRight', 39);
  expect(getActiveDescendant()).toBe(elementOf('A'));
  press(' ', 32, true);
  await page.settle();
  expect([elementOf('a')?.isConnected, getActiveDescendant()]).toEqual([true, elementOf('A')]);
  // Removes the focused node A. B, the one that remains, must take over both the reference for
  // screen readers and the visible focus effect.
  element.nodes = [{ id: 'B' }];
  await page.settle();
  expect(getActiveDescendant()).toBe(elementOf('B'));
  expect(getDiagramOf(element).getNodeById('B')?.isShowingKeyboardFocusEffect()).toBe(true);
});
