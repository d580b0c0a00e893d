/*
 * Runs a real diagram in the browser and checks it through its public methods, the drawn elements
 * and the events it sends. A new diagram is put on the 400 by 400 stage before each test and
 * destroyed afterwards. Its event types are collected in one shared list, in which the number of
 * 'ready' events tells a test that a layout or an animation has finished. Most tests call `show`,
 * which uses a simple row layout unless the options bring their own, and then send data events,
 * keys or mouse events.
 */
import { Diagram, type DiagramLayoutContext, type DiagramOptions } from 'kxs/kxdiagram';
import { type JsonDiagramData, JsonDiagramDataSource } from 'kxs/kxjsondiagramdatasource';
import { type ComponentEvent, Rectangle } from 'kxs/kxplx-toolkit';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useDrawing } from '../testing/drawing.testing.ts';

const drawing = useDrawing(400, 400);
let diagram: Diagram;
const events: string[] = [];

beforeEach(() => {
  // Emptied in place, so that counts of 'ready' start from zero in each test.
  events.length = 0;
  diagram = new Diagram(drawing.context, (event: ComponentEvent) => {
    events.push(event.type);
    // `kx-diagram` elements respond in the same way.
    if (event.type === 'beforeExpand') diagram.expand(event.id);
    if (event.type === 'beforeCollapse') diagram.collapse(event.id);
  });
  drawing.context.getStage().addChild(diagram);
});

afterEach(() => diagram.destroy());

/** Places all nodes in a row, with straight links between them. */
function placeInRow(layout: DiagramLayoutContext, step = 100): void {
  for (let index = 0; index < layout.getNodeCount(); index++) {
    const node = layout.getNodeByIndex(index);
    node?.setPosition({ x: index * step, y: 0 });
    for (const [childIndex, child] of (node?.getChildNodes() ?? []).entries())
      child.setPosition({ x: -5, y: childIndex * 40 });
  }
  for (let index = 0; index < layout.getLinkCount(); index++) layout.getLinkByIndex(index)?.setPoints([0, 0, 50, 0]);
}

/**
 * The options are spread last, so a test can replace the row layout, even with `null`.
 */
const show = (options: DiagramOptions) => diagram.render({ layout: placeInRow, ...options }, 400, 400);
const xOf = (id: string) => diagram.getNodeById(id)?.getTranslateX();
const twoNodes = { nodes: [{ id: 'a' }, { id: 'b' }] };

/** Places the third node to the left of the others. */
const placeThirdFirst = (layout: DiagramLayoutContext) => {
  // If there is no c yet, the optional call skips it, and a and b still get 0 and 100.
  for (const [id, x] of Object.entries({ c: -100, a: 0, b: 100 })) layout.getNodeById(id)?.setPosition({ x, y: 0 });
};
/**
 * Gives the same positions, but only after `render` has returned, so a test can act while the
 * layout is pending.
 */
const placeThirdFirstLater = (layout: DiagramLayoutContext) => Promise.resolve().then(() => placeThirdFirst(layout));
const movable: DiagramOptions = {
  layout: placeThirdFirst,
  panning: 'auto',
  zooming: 'auto',
  panZoomState: { zoom: 1 },
};

/**
 * While both containers are closed, links 1 and 2 each run between A and B, in opposite
 * directions, and link 3 lies entirely inside A. This covers merged, split and hidden links.
 */
const teams: DiagramOptions = {
  nodes: [
    { id: 'A', nodes: [{ id: 'a1' }, { id: 'a2' }] },
    { id: 'B', nodes: [{ id: 'b1' }] },
  ],
  links: [
    { id: 1, startNode: 'a1', endNode: 'b1' },
    { id: 2, startNode: 'b1', endNode: 'a2' },
    { id: 3, startNode: 'a1', endNode: 'a2' },
  ],
};

it('shows the result of the last requested layout, whichever finishes first', async () => {
  // Holds one function per slow layout, in the order of the requests, so that the test decides
  // which finishes first.
  const finishLayout: (() => void)[] = [];
  const createSlowLayout = (step: number) => (layout: DiagramLayoutContext) =>
    new Promise<void>((resolve) => {
      finishLayout.push(() => {
        placeInRow(layout, step);
        resolve();
      });
    });
  show(twoNodes);
  show({ ...twoNodes, layout: createSlowLayout(30) });
  show({ ...twoNodes, layout: createSlowLayout(70) });
  const [first, second] = finishLayout;
  second?.();
  await vi.waitFor(() => expect(xOf('b')).toBe(70));
  // The outdated layout now places b at 30, but the picture has to stay at 70. Two 'ready' events
  // are expected for three renderings: one for the first picture and one for the last, none for
  // the layout that was overtaken.
  first?.();
  await Promise.resolve();
  expect([xOf('b'), events.filter((type) => type === 'ready').length]).toEqual([70, 2]);
});

it.each([
  ['rejects', () => Promise.reject(new Error('offline'))],
  [
    'throws',
    () => {
      throw new Error('broken');
    },
  ],
  ['is missing', null],
])('keeps its previous picture, and stays usable, when the layout %s', async (_, layout) => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  show(twoNodes);
  show({ ...twoNodes, layout });
  // A failed layout still ends with 'ready', which makes two in total. The value 100 checked next
  // is b's place from the first, successful layout, and the alpha of 1 shows that the old content
  // isn't left faded.
  await vi.waitFor(() => expect(events.filter((type) => type === 'ready')).toHaveLength(2));
  expect([xOf('b'), diagram.getPanZoomCanvas()?.getContentPane().getAlpha()]).toEqual([100, 1]);
  expect(drawing.host.querySelectorAll('circle')).toHaveLength(2);
  vi.restoreAllMocks();
});

it('shows an error instead of the empty text when its data fails to load', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const childData = () => Promise.reject(new Error('offline'));
  // The source starts without data, so everything depends on the rejected `childData`.
  show({ data: new JsonDiagramDataSource(undefined, { childData }), emptyText: 'No teams' });
  await vi.waitFor(() => expect(drawing.host.textContent).toContain('Couldn’t load the data'));
  // Rendering with an empty list replaces the error, which shows that the message doesn't stick to
  // the diagram.
  show({ nodes: [], emptyText: 'No teams' });
  expect(drawing.host.textContent).toContain('No teams');
  expect(drawing.host.textContent).not.toContain('Couldn’t load');
  vi.restoreAllMocks();
});

it('merges links between closed containers, and splits them when the containers open', () => {
  show(teams);
  // Link 1 goes from A to B and link 2 from B to A, yet one line represents both. Link 3 isn't
  // drawn, since both of its ends are inside the closed A.
  const [promoted] = diagram.GetAllLinkObjects();
  expect(diagram.GetAllLinks()).toHaveLength(1);
  expect(promoted?.getRepresentedIds()).toEqual([1, 2]);
  expect(promoted?.getStroke()?.getDashProps()).toEqual({ dashArray: '2,3' });
  diagram.toggle('A');
  // With A open, link 3 appears, and the other two separate because they now end at a1 and a2,
  // although both still share B. Opening B as well gives the original links in their original
  // order.
  expect(diagram.GetAllLinkObjects().map((link) => link.getRepresentedIds())).toEqual([[3], [1], [2]]);
  diagram.toggle('B');
  expect(diagram.GetAllLinks()).toEqual([1, 2, 3]);
  diagram.toggle('A');
  diagram.toggle('B');
  expect(diagram.GetAllLinks()).toHaveLength(1);
  expect(events).toContain('collapse');
});

it("passes the application's original nodes and links to the layout function", async () => {
  // The node has no `nodes`, so its children are loaded, and the link ends at a node that exists
  // only after that. The layout therefore sees data that was combined from two steps.
  const [node, link] = [{ id: 'A' }, { id: 1, startNode: 'A', endNode: 'a' }];
  const childData = async () => ({ nodes: [{ id: 'a', nodes: [] }] });
  const layout = vi.fn(placeInRow);
  show({ data: new JsonDiagramDataSource({ nodes: [node], links: [link] }, { childData }), expanded: 'all', layout });
  await vi.waitFor(() => expect(layout).toHaveBeenCalled());
  const context = layout.mock.lastCall?.[0];
  // `toBe` compares identity: a copy with equal fields would fail here.
  expect(context?.getNodeById('A')?.getData()).toBe(node);
  expect(context?.getLinkById(1)?.getData()).toBe(link);
});

it('shows that a link is selected while it has the keyboard focus', () => {
  show({ ...twoNodes, links: [{ id: 1, startNode: 'a', endNode: 'b' }], selectionMode: 'single' });
  const link = diagram.getLinkById(1);
  const colors = () => [...drawing.host.querySelectorAll('path')].map((path) => path.getAttribute('stroke'));
  const initialColors = colors();
  link?.showKeyboardFocusEffect();
  const focused = colors();
  link?.setSelected(true);
  // Selection adds exactly one path and leaves those of the focus effect in place, so both states
  // can be seen together. Once both are switched off, the colors must equal the initial ones, with
  // nothing left behind.
  expect(colors()).toHaveLength(focused.length + 1);
  expect(colors()).toEqual(expect.arrayContaining(focused));
  link?.hideKeyboardFocusEffect();
  link?.setSelected(false);
  expect(colors()).toEqual(initialColors);
});

it('fits a container around its nodes, and measures its label before the layout', () => {
  // The mock records what the layout returns. The label width is thus the one available during the
  // layout, not one measured later.
  const layout = vi.fn((context: DiagramLayoutContext) => {
    placeInRow(context);
    return context.getNodeById('A')?.getLabelBounds()?.w;
  });
  const [first, ...others] = teams.nodes ?? [];
  show({ ...teams, nodes: [{ ...first, label: 'North' }, ...others], expanded: 'all', layout });
  expect(layout.mock.results[0]?.value).toBeGreaterThan(0);
  // Two icons of 10 pixels, the second one 40 pixels lower, with a padding of 20 pixels.
  expect(diagram.getNodeById('A')?.getContainerBox()?.getDimensions()).toEqual(new Rectangle(0, 0, 50, 90));
  expect([xOf('a1'), xOf('A')]).toEqual([0, 0]);
});

it('shows data changes without redrawing unchanged nodes', async () => {
  const data = new JsonDiagramDataSource({ nodes: [{ id: 'a' }, { id: 'b', nodes: [{ id: 'b1' }] }], links: [] });
  const layout = vi.fn(placeInRow);
  show({ data, layout, expanded: 'all' });
  await vi.waitFor(() => expect(diagram.GetAllNodes()).toEqual(['a', 'b', 'b1']));
  const nodeBefore = diagram.getNodeById('a');
  const link = { id: 1, startNode: 'c', endNode: 'b1' };
  // The row layout is synchronous, so the result can be checked right after the event. The new
  // root c is third in the row, at 2 * 100 = 200, and its link can end at b1 because b is open.
  data.handleEvent('add', { data: { nodes: [{ id: 'c' }], links: [link] } });
  expect([diagram.GetAllRoots(), diagram.GetAllLinks(), xOf('c')]).toEqual([['a', 'b', 'c'], [1], 200]);
  expect(layout.mock.lastCall?.[0].getEventData()?.type).toBe('add');
  // A mere resize runs the layout again, but without event data: the 'add' from before must not be
  // reported twice.
  diagram.render(undefined, 300, 400);
  expect(layout.mock.lastCall?.[0].getEventData()).toBeUndefined();
  // b1 was the only child of b and an end of link 1. Removing it therefore closes b and also
  // removes the link, although the event names only the node.
  data.handleEvent('remove', { data: { nodes: [{ id: 'b1' }] }, parentId: 'b' });
  expect(layout.mock.lastCall?.[0].getEventData()?.type).toBe('remove');
  expect([diagram.GetAllNodes(), diagram.GetAllLinks()]).toEqual([['a', 'b', 'c'], []]);
  expect(diagram.getNodeById('b')?.isDisclosed()).toBe(false);
  // The same object as at the start, so a was neither removed nor created again.
  expect(diagram.getNodeById('a')).toBe(nodeBefore);
});

it('keeps a container open until its last node is removed, even after its label has changed', async () => {
  const data = new JsonDiagramDataSource({ nodes: [{ id: 'A', nodes: [{ id: 'a' }, { id: 'b' }] }], links: [] });
  show({ data, expanded: 'all' });
  await vi.waitFor(() => expect(events).toContain('ready'));
  // The event has no `nodes`, which must not be taken for an empty container: a and b have to
  // survive the new label.
  data.handleEvent('change', { data: { nodes: [{ id: 'A', label: 'North' }] } });
  // The state is read after each removal. A stays open while b is left, and closes with the
  // removal of b.
  const statesAfterRemoval = ['a', 'b'].map((id) => {
    data.handleEvent('remove', { data: { nodes: [{ id }] }, parentId: 'A' });
    return [diagram.GetAllNodes(), diagram.getNodeById('A')?.isDisclosed()];
  });
  expect(statesAfterRemoval).toEqual([
    [['A', 'b'], true],
    [['A'], false],
  ]);
  // Here the change does bring `nodes`, so the emptied container is filled again, and c is drawn.
  data.handleEvent('change', { data: { nodes: [{ id: 'A', nodes: [{ id: 'c' }] }] } });
  expect([diagram.GetAllNodes(), xOf('c')]).toEqual([['A', 'c'], 0]);
});

it('hides nodes that are added inside a closed container, and ends their links at the container', async () => {
  const data = new JsonDiagramDataSource({ nodes: [{ id: 'A', nodes: [{ id: 'a', nodes: [] }] }, { id: 'B' }] });
  show({ data });
  await vi.waitFor(() => expect(events).toContain('ready'));
  const links = [{ id: 1, startNode: 'new', endNode: 'B' }];
  // The parent a is itself hidden in the closed A. The link's end is looked up through the stored
  // parents, from new to a to A, and A is the first one that is drawn.
  data.handleEvent('add', { data: { nodes: [{ id: 'new' }], links }, parentId: 'a' });
  expect(diagram.GetAllNodes()).toEqual(['A', 'B']);
  expect(diagram.GetAllLinkObjects().map((link) => [link.getStartId(), link.getEndId()])).toEqual([['A', 'B']]);
});

it('shows nodes that were added while a container was loading, without duplicates', async () => {
  // Keeps the request open until the test answers it, so that the 'add' event arrives in the
  // middle of loading.
  let resolveChildData: ((data: JsonDiagramData) => void) | undefined;
  const childData = vi.fn(
    () =>
      new Promise<JsonDiagramData>((resolve) => {
        resolveChildData = resolve;
      }),
  );
  const data = new JsonDiagramDataSource({ nodes: [{ id: 'A' }], links: [] }, { childData });
  show({ data, expanded: 'all' });
  await vi.waitFor(() => expect(childData).toHaveBeenCalledOnce());
  data.handleEvent('add', { data: { nodes: [{ id: 'new', nodes: [] }] } });
  resolveChildData?.({ nodes: [{ id: 'a', nodes: [] }], links: [{ id: 1, startNode: 'a', endNode: 'A' }] });
  // The loaded a comes directly after its parent A, and new follows as a second root. Each node is
  // listed once, even though the added one and the loaded ones arrived separately.
  await vi.waitFor(() => expect(diagram.GetAllNodes()).toEqual(['A', 'a', 'new']));
  expect([diagram.GetAllLinkObjects().length, diagram.GetAllRoots()]).toEqual([1, ['A', 'new']]);
});

it('keeps the visible area when the diagram is redrawn or resized', () => {
  const zoomedOut = {
    ...twoNodes,
    panning: 'auto',
    zooming: 'auto',
    panZoomState: { zoom: 0.5, centerX: 80, centerY: 5 },
  };
  show(zoomedOut);
  const canvas = () => diagram.getPanZoomCanvas();
  // The point x = 80 is centered in a width of 400 at zoom 0.5: 200 - 80 * 0.5 = 160.
  expect([canvas()?.getZoom(), canvas()?.getPanX()]).toEqual([0.5, 160]);
  canvas()?.panBy(-20, 0);
  show(zoomedOut);
  expect(canvas()?.getPanX()).toBe(140);
  diagram.render(undefined, 300, 400);
  // The width shrinks by 100, so the center moves by 50, and the pan goes from 140 to 90 to keep
  // the same point in the middle.
  expect(canvas()?.getPanX()).toBe(90);
});

it.each([
  ['a data change', (data: JsonDiagramDataSource) => data.handleEvent('add', { data: { nodes: [{ id: 'c' }] } })],
  ['a slow layout', () => show({ ...movable, nodes: [{ id: 'c' }, ...twoNodes.nodes], layout: placeThirdFirstLater })],
])('keeps dragged content under the pointer during %s that adds a node on the left', async (_, change) => {
  const data = new JsonDiagramDataSource({ ...twoNodes, links: [] });
  show({ ...movable, data });
  await vi.waitFor(() => expect(events).toContain('ready'));
  const canvas = diagram.getPanZoomCanvas();
  const background = canvas?.getBackgroundPane().getElem();
  const send = (type: string, clientX: number) =>
    background?.dispatchEvent(new MouseEvent(type, { clientX, clientY: 200, bubbles: true }));
  // At zoom 1, the place on the screen is the pan plus the node's own position, so a shift of one
  // must be made up for by the other.
  const getScreenPosition = () => (canvas?.getPanX() ?? 0) + (xOf('a') ?? 0);
  const start = getScreenPosition();
  send('mousedown', 100);
  send('mousemove', 110);
  change(data);
  // With the slow layout, this move happens while the old picture is still shown. With the data
  // change, the new picture is already there.
  send('mousemove', 130);
  // The new node c is placed at -100, left of a. The content then starts at c, which moves a from
  // 0 to 100 within it. The pan has to make up for these 100 pixels: the pointer went from 100 to
  // 130, so a may have moved by just 30 on the screen.
  await vi.waitFor(() => expect(xOf('a')).toBe(100));
  expect(getScreenPosition() - start).toBe(30);
  send('mousemove', 150);
  expect(getScreenPosition() - start).toBe(50);
});

it('removes all temporary elements after animating a container', async () => {
  const animated = { animationOnDataChange: 'auto', styleDefaults: { animationDuration: 20 } };
  show({ ...teams, ...animated });
  // Old drawings that stay behind after fading out would raise one of these counts.
  const countElements = () => [
    drawing.host.querySelectorAll('circle').length,
    drawing.host.querySelectorAll('path[stroke]').length,
  ];
  const closed = countElements();
  diagram.toggle('A');
  await vi.waitFor(() => expect(events.at(-1)).toBe('ready'));
  // Link 3 lies inside the open A and is solid. Links 1 and 2 still end at the closed B, so they
  // keep the dashes of promoted links.
  expect(diagram.GetAllLinkObjects().map((link) => link.getStroke()?.getDashProps()?.dashArray)).toEqual([
    undefined,
    '2,3',
    '2,3',
  ]);
  diagram.toggle('A');
  // One 'ready' for the first picture, one for opening and one for closing. Waiting for the third
  // ensures that the fade has ended before the elements are counted.
  await vi.waitFor(() => expect(events.filter((type) => type === 'ready')).toHaveLength(3));
  expect(countElements()).toEqual(closed);
  expect([xOf('B'), diagram.getNodeById('A')?.getAlpha()]).toEqual([100, 1]);
});

it('animates the overview, and links drawn by the application, from their previous positions', async () => {
  const SVG = 'http://www.w3.org/2000/svg';
  const draw = ({ points }: Readonly<Record<string, unknown>>) => {
    const drawing = document.createElementNS(SVG, 'g');
    drawing.innerHTML = `<path class="kx-diagram-link-path" d="M ${points}"></path><text>3 km</text>`;
    return drawing;
  };
  const createLayout = (length: number) => (layout: DiagramLayoutContext) => {
    placeInRow(layout, length);
    layout.getLinkById(1)?.setPoints([0, 5, length, 5]);
  };
  const options: DiagramOptions = {
    ...twoNodes,
    links: [{ id: 1, startNode: 'a', endNode: 'b' }],
    linkContent: { renderer: draw },
    overview: { rendered: 'on' },
    animationOnDataChange: 'auto',
    styleDefaults: { animationDuration: 20 },
    _contextHandler: (request) => ({ ...request }),
  };
  // Commas become spaces, so that `M 0,5,100,5` and `M 0 5 100 5` count as the same path.
  const readPicture = () => [
    drawing.host.querySelector('.kx-diagram-link-path')?.getAttribute('d')?.replaceAll(',', ' '),
    drawing.host.querySelector('text')?.style.opacity,
    [...drawing.host.querySelectorAll('.kx-diagram-overview-node')].map((node) =>
      Math.round(node.getBoundingClientRect().x),
    ),
  ];
  show({ ...options, layout: createLayout(100) });
  const [, , before] = readPicture();
  show({ ...options, layout: createLayout(50) });
  // Read directly after rendering, when the animation is at its start: the path and the overview
  // still have their old positions, and the new text is transparent. At the end, the path has the
  // new length of 50 and the temporary opacity is cleared.
  expect(readPicture()).toEqual(['M 0 5 100 5', '0', before]);
  await vi.waitFor(() => expect(events.filter((type) => type === 'ready')).toHaveLength(2));
  const [path, opacity, after] = readPicture();
  expect([path, opacity]).toEqual(['M 0 5 50 5', '']);
  expect(after).not.toEqual(before);
});

// With 'any', one shared category is enough, so a and b stay bright. With 'all', only b has both x
// and y, and the mode adds link 1, which starts at b.
it.each([
  ['node', 'any', ['a', 'b']],
  ['nodeAndOutgoingLinks', 'all', ['b', 1]],
] as const)('dims items that are not highlighted: %s, %s', (nodeHighlightMode, highlightMatch, highlightedIds) => {
  const nodes = [
    { id: 'a', categories: ['x'] },
    { id: 'b', categories: ['x', 'y'] },
    { id: 'c', categories: ['z'] },
  ];
  const links = [{ id: 1, startNode: 'b', endNode: 'c' }];
  show({ nodes, links, nodeHighlightMode, highlightMatch, highlightedCategories: ['x', 'y'] });
  const items = () => [...diagram.getRootNodeObjects(), ...diagram.GetAllLinkObjects()];
  // Dimming is applied to the parent of the items, not to each item, so the parent's alpha is
  // read.
  const getBrightItems = () => items().filter((item) => (item.getParent()?.getAlpha() ?? 1) === 1);
  expect(getBrightItems().map((item) => item.getId())).toEqual(highlightedIds);
  diagram.highlight([]);
  expect(getBrightItems()).toHaveLength(4);
  // Highlighting moves items to another parent. Afterwards the nodes must be back in their
  // original order, and the link in its own parent.
  expect(items().map((item) => item.getParent()?.getChildIndex(item))).toEqual([0, 1, 2, 0]);
});

it('moves the keyboard focus between nodes, into containers, and along links', () => {
  show({ ...teams, expanded: 'all', selectionMode: 'single' });
  const press = (keyCode: number, keys: KeyboardEventInit = {}) => {
    const event = new KeyboardEvent('keydown', { keyCode, bubbles: true, cancelable: true, ...keys });
    drawing.context.getKeyboardInput().dispatch(event, false);
    return diagram.getEventManager().getFocus()?.getId?.();
  };
  const [LEFT, UP, RIGHT, DOWN, INTO, OUT, GREATER] = [37, 38, 39, 40, 219, 221, 190];
  // The children of A are stacked 40 pixels apart, so DOWN leads from a1 to a2. The last key has
  // no effect, because a2 has no children to enter.
  expect([press(RIGHT), press(LEFT), press(INTO), press(DOWN), press(INTO)]).toEqual(['B', 'A', 'a1', 'a2', 'a2']);
  expect(diagram.getOptions().selection).toEqual(['a2']);
  const link = press(GREATER, { altKey: true });
  const other = press(DOWN);
  // Links 2 and 3 both end at a2. Which one gets the focus first is left open, so the pair is
  // sorted before the comparison.
  expect([link, other].sort()).toEqual([2, 3]);
  expect(press(UP)).toBe(link);
  expect(['a1', 'a2', 'b1']).toContain(press(LEFT));
  expect(['A', 'B']).toContain(press(OUT));
});

it('moves the keyboard focus into a visualization that the application draws in a node, and back', () => {
  const inner = new Diagram(drawing.context);
  const draw = ({ id }: Readonly<Record<string, unknown>>) => {
    if (id === 'a') inner.render({ nodes: [{ id: 'x' }, { id: 'y' }], layout: placeInRow }, 200, 200);
    return id === 'a' ? inner : document.createElementNS('http://www.w3.org/2000/svg', 'g');
  };
  show({ ...twoNodes, nodeContent: { renderer: draw }, _contextHandler: ({ dataContext }) => dataContext });
  const [TAB, RIGHT] = [9, 39];
  const press = (keyCode: number, shiftKey = false) => {
    const event = new KeyboardEvent('keydown', { keyCode, shiftKey, bubbles: true, cancelable: true });
    drawing.context.getKeyboardInput().dispatch(event, false);
    // Returns the focused id of the outer diagram and of the inner one, which keep their focus
    // independently.
    return [diagram, inner].map((one) => one.getEventManager().getFocus()?.getId?.());
  };
  press(TAB);
  expect([press(TAB), press(RIGHT)]).toEqual([
    ['a', 'x'],
    ['a', 'y'],
  ]);
  // Shift+Tab hands the keys back to the outer diagram: RIGHT now moves it from a to b, while the
  // inner one stays at y.
  expect([press(TAB, true), press(RIGHT)]).toEqual([
    ['a', 'y'],
    ['b', 'y'],
  ]);
});

it('keeps the focus on the same control after a redraw, or on the item if the control is gone', () => {
  const press = (keyCode: number) => {
    const event = new KeyboardEvent('keydown', { keyCode, bubbles: true, cancelable: true });
    // Sent to the focused element, as real keys are, so the same helper works on the drawing and
    // inside a card.
    (document.activeElement ?? drawing.host).dispatchEvent(event);
  };
  const draw = (hasControl: boolean) => () => {
    const card = document.createElementNS('http://www.w3.org/2000/svg', 'foreignObject');
    // A `foreignObject` has no area unless its size is set.
    for (const side of ['width', 'height']) card.setAttribute(side, '40');
    if (hasControl) card.innerHTML = '<button id="call">Call</button>';
    return card;
  };
  const showCards = (hasControl: boolean) =>
    show({
      nodes: [{ id: 'a' }],
      nodeContent: { renderer: draw(hasControl) },
      _contextHandler: (request) => ({ ...request }),
    });
  drawing.host.tabIndex = 0;
  showCards(true);
  drawing.host.focus();
  const [ENTER, ESCAPE] = [13, 27];
  press(ENTER);
  const before = document.activeElement;
  expect(before?.id).toBe('call');
  showCards(true);
  // The redraw has created a new button, so the focus can't simply have stayed. It was moved to
  // the control with the same id.
  expect(document.activeElement).not.toBe(before);
  expect(document.activeElement?.id).toBe('call');
  press(ESCAPE);
  expect(document.activeElement).toBe(drawing.host);
  press(ENTER);
  // The new card has no button to return to, so the focus falls back to the drawing and the node
  // shows the focus effect.
  showCards(false);
  expect(document.activeElement).toBe(drawing.host);
  expect(diagram.getNodeById('a')?.isShowingKeyboardFocusEffect()).toBe(true);
});

it('shows the visible area in the overview, and moves it to a clicked position', () => {
  const overview = { rendered: 'on' } as const;
  show({
    ...twoNodes,
    overview,
    panning: 'auto',
    zooming: 'auto',
    maxZoom: 20,
    panZoomState: { zoom: 10, centerX: 0 },
  });
  const [backgroundShape, frame] = ['', '-viewport'].map((name) =>
    drawing.host.querySelector(`.kx-diagram-overview${name}`),
  );
  const getFrameCenter = () => {
    const { left, width } = frame?.getBoundingClientRect() ?? new DOMRect();
    return left + width / 2;
  };
  const { left, top, width, height } = backgroundShape?.getBoundingClientRect() ?? new DOMRect();
  const press = (clientX: number) => {
    // Both events are sent at the same place, which makes this a click and not a drag.
    for (const type of ['mousedown', 'mouseup']) {
      backgroundShape?.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, clientY: top + height / 2 }));
    }
  };
  const start = getFrameCenter();
  press(left + width / 2);
  // Makes sure that the frame starts near the left edge, at node a. Otherwise the check after the
  // click could pass without any movement.
  expect(start).toBeLessThan(left + width / 3);
  // With 0 digits, the center may be off by less than half a pixel.
  expect(getFrameCenter()).toBeCloseTo(left + width / 2, 0);
});

it('keeps the position of a changed node and its label', async () => {
  const data = new JsonDiagramDataSource({ nodes: [], links: [] });
  const getLabelX = () => diagram.getNodeById('a')?.getLabelMatrix()?.tx;
  const layout = (context: DiagramLayoutContext) => {
    const node = context.getNodeById('a');
    // Leaves a node alone if its record already has a position. After the change, the label can
    // only be at 20 if the record has kept its positions, because this layout doesn't set them
    // again.
    if (!node || node.getPosition()) return;
    node.setPosition({ x: 0, y: 0 });
    node.setLabelPosition({ x: 20, y: 0 });
  };
  show({ data, layout });
  await vi.waitFor(() => expect(events).toContain('ready'));
  data.handleEvent('add', { data: { nodes: [{ id: 'a', label: 'Old' }] } });
  await vi.waitFor(() => expect(getLabelX()).toBe(20));
  data.handleEvent('change', { data: { nodes: [{ id: 'a', label: 'New' }] } });
  expect([drawing.host.textContent, getLabelX()]).toEqual(['New', 20]);
});
