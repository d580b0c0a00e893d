/*
 * Draws treemaps and sunbursts directly, without the custom elements around them, and checks their
 * geometry, events, focus and labels in the browser. Both views get the same small tree and an
 * area of 400 by 300 pixels, and report through one callback into a shared array that is emptied
 * before each test. Helpers find nodes by ID and send them mouse events, or pass keys to the
 * context. The tests play the part of the application: to see the effect of a reported drill or
 * collapse, they render again with the new options.
 */
import type { ComponentEvent } from 'kxs/kxplx-toolkit';
import { Sunburst, type SunburstOptions, Treemap, type TreemapOptions, type TreeNodeOptions } from 'kxs/kxplx-treeview';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { useDrawing } from '../testing/drawing.testing.ts';

/**
 * The value of each group is the sum of its children: 3 + 3 = 6 for "ie", and 6 + 4 = 10 for
 * "world". "world" and "Galicia" have no label, and only "ie" turns drilling on, which the tests
 * below rely on.
 */
const nodes: readonly TreeNodeOptions[] = [
  {
    id: 'world',
    value: 10,
    nodes: [
      {
        id: 'ie',
        label: 'Ireland',
        value: 6,
        drilling: 'on',
        nodes: ['Munster', 'Ulster'].map((id) => ({ id, label: id, value: 3 })),
      },
      { id: 'es', label: 'Spain', value: 4, nodes: [{ id: 'Galicia', value: 4 }] },
    ],
  },
];

const drawing = useDrawing(400, 300);
const events: ComponentEvent[] = [];
const eventsOf = (type: string) => events.filter((event) => event.type === type);

beforeEach(() => {
  // Empties the array in place, because `callback` and `eventsOf` refer to this same array.
  events.length = 0;
});

const callback = (event: ComponentEvent) => events.push(event);

/**
 * The options are spread after `nodes`, so a test can replace the tree as well as add options.
 */
function drawTreemap(options: TreemapOptions): Treemap {
  const view = new Treemap(drawing.context, callback);
  drawing.context.getStage().addChild(view);
  view.render({ nodes, ...options }, 400, 300);
  return view;
}

function drawSunburst(options: SunburstOptions): Sunburst {
  const view = new Sunburst(drawing.context, callback);
  drawing.context.getStage().addChild(view);
  view.render({ nodes, ...options }, 400, 300);
  return view;
}

type View = Treemap | Sunburst;

/**
 * Also finds nodes that aren't drawn, so tests can call `isDrawn()` on them. An unknown ID throws,
 * which makes a typing error visible at once.
 */
const find = (view: View, id: string) => {
  const node = [...view.getNodes()].find((each) => each.getId() === id);
  if (!node) throw new Error(`No node has the ID ${id}`);
  return node;
};
const boxOf = (view: View, id: string) => {
  const { x, y, w, h } = find(view, id).getKeyboardBoundingBox();
  return [x, y, w, h];
};
/**
 * If the node has no target element, no event is sent and nothing is thrown, so a test notices
 * only through its expectations.
 */
const send = (view: View, id: string, type: string) =>
  find(view, id)
    .getTargetElem()
    ?.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true }));
/**
 * Hands the event straight to the keyboard input of the context, so no element of the page needs
 * the focus. `keys` adds modifiers such as Alt.
 */
const press = (keyCode: number, keys: KeyboardEventInit = {}) =>
  drawing.context
    .getKeyboardInput()
    .dispatch(new KeyboardEvent('keydown', { keyCode, bubbles: true, cancelable: true, ...keys }), false);

describe('a treemap', () => {
  it('gives groups a title bar if there is space for it', () => {
    const view = drawTreemap({});
    // The width of 236 is roughly 6/10 of the 396 pixels between the margins, in line with a value
    // of 6 out of 10.
    expect(boxOf(view, 'ie')).toEqual([2, 2, 236, 296]);
    // The group starts at 2 and its child at 24, so 22 pixels are left for the title bar.
    expect(boxOf(view, 'Ulster')[1]).toBe(24);
    // Changes only the size: without new options the view keeps its tree. At a height of 24 the
    // title bar is dropped, and the child moves up to 2.
    view.render(undefined, 400, 24);
    expect(boxOf(view, 'Ulster')[1]).toBe(2);
  });

  it('shows only the isolated group, and describes it as such', () => {
    const view = drawTreemap({ isolatedNode: 'es' });
    // With a margin of 2 on each side, the group fills the whole area: 400 - 4 = 396 and 300 - 4 =
    // 296.
    expect(boxOf(view, 'es')).toEqual([2, 2, 396, 296]);
    expect(find(view, 'ie').isDrawn()).toBe(false);
    expect(find(view, 'es').getAriaLabel()).toContain('Isolated');
  });

  it('reports when the user drills down, or back up with the breadcrumbs', () => {
    const view = drawTreemap({ selectionMode: 'none' });
    send(view, 'ie', 'click');
    expect(eventsOf('drill')).toMatchObject([{ id: 'ie', data: { label: 'Ireland' } }]);
    view.render({ nodes, rootNode: 'Munster' }, 400, 300);
    expect(find(view, 'Munster').isRootNode()).toBe(true);
    const crumbs = [...drawing.host.querySelectorAll('text')].map(({ textContent }) => textContent);
    // "world" has no label, so as the topmost ancestor it gets the text for restoring the view.
    // "Munster" occurs twice: as the last breadcrumb and as the label of the node itself.
    expect(crumbs.filter((text) => text !== '›')).toEqual(['Show all', 'Ireland', 'Munster', 'Munster']);
    const crumb = [...drawing.host.querySelectorAll('text')].find(({ textContent }) => textContent === 'Ireland');
    crumb?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    expect(eventsOf('drill').at(-1)).toMatchObject({ id: 'ie' });
  });

  it.each(['ltr', 'rtl'] as const)(
    'places the parts of its breadcrumbs and its legend side by side (%s)',
    (direction) => {
      drawing.host.dir = direction;
      drawing.context.setReadingDirection(direction);
      drawTreemap({ rootNode: 'Munster', sizeLabel: 'Revenue', colorLabel: 'Region' });
      const texts = [...drawing.host.querySelectorAll('text')];
      const getBounds = (text: string) =>
        texts.find(({ textContent }) => textContent === text)?.getBoundingClientRect() ?? new DOMRect();
      for (const rowTexts of [
        ['Ireland', 'Munster'],
        ['Size:', 'Revenue', 'Color:', 'Region'],
      ]) {
        const boxes = rowTexts.map(getBounds);
        // From right to left the first text is the rightmost one. Reversing puts the boxes in
        // order from left to right, so one calculation of the gaps serves both directions.
        if (direction === 'rtl') boxes.reverse();
        // `slice(1)` shifts the indexes by one, so `boxes[index]` is the left neighbor of the
        // current box. An overlap gives a negative gap.
        const gaps = boxes.slice(1).map(({ left }, index) => left - (boxes[index]?.right ?? 0));
        expect(Math.min(...gaps)).toBeGreaterThan(0);
        expect(boxes.at(-1)?.right).toBeLessThanOrEqual(drawing.host.getBoundingClientRect().right);
      }
    },
  );

  it('reports a newly selected group to screen readers, whichever part of it was clicked', () => {
    const view = drawTreemap({});
    drawing.context.setAriaRole('application');
    // Takes another displayable of the group than the target element that `send` uses, since a
    // click on any part has to lead to the same announcement.
    const title = find(view, 'es').getDisplayables()[2]?.getElem();
    for (const type of ['mouseover', 'click']) title?.dispatchEvent(new MouseEvent(type, { bubbles: true }));
    // The attribute holds the ID of the element that screen readers announce while the focus stays
    // on the host, so the label of that element has to include the new state.
    const active = drawing.host.getAttribute('aria-activedescendant') ?? '';
    expect(document.getElementById(active)?.getAttribute('aria-label')).toBe('Spain. Selected');
  });

  it('moves the focus with the keyboard within a level and between levels', () => {
    const view = drawTreemap({});
    const manager = view.getEventManager();
    manager.setFocus(find(view, 'Munster'));
    const pressAndGetFocus = (keyCode: number, keys?: KeyboardEventInit) => {
      press(keyCode, keys);
      return manager.getFocus()?.getId?.();
    };
    // The entries are evaluated in order, so each key starts from the focus that the previous one
    // left. From "Munster" it goes to "Galicia", up to its parent "es", stays there as nothing
    // lies further that way, and goes down to "Galicia" again.
    expect([
      pressAndGetFocus(39),
      pressAndGetFocus(38, { altKey: true }),
      pressAndGetFocus(39),
      pressAndGetFocus(219),
    ]).toEqual(['Galicia', 'es', 'es', 'Galicia']);
    // Moving the focus to a node with the last key also selected it.
    expect(eventsOf('selection').at(-1)).toMatchObject({ selection: ['Galicia'] });
  });

  it("doesn't draw the name of a group over the names of its children", () => {
    drawTreemap({ nodeDefaults: { groupLabelDisplay: 'node' } });
    const boxes = [...drawing.host.querySelectorAll('text')].map((text) => text.getBoundingClientRect());
    // Two boxes are apart if one ends before the other begins on at least one axis. Touching edges
    // count as apart.
    const isApart = (one: DOMRect, other: DOMRect) =>
      one.right <= other.left || other.right <= one.left || one.bottom <= other.top || other.bottom <= one.top;
    // Without this check, the next one would also pass if no text was drawn, because `every` is
    // true for an empty list.
    expect(boxes.length).toBeGreaterThan(2);
    expect(boxes.every((one, index) => boxes.slice(index + 1).every((other) => isApart(one, other)))).toBe(true);
  });

  it('keeps the keyboard focus on the same node when new data arrives', () => {
    const view = drawTreemap({});
    view.getEventManager().setFocus(find(view, 'Galicia'));
    view.render({ nodes: [...nodes] }, 400, 300);
    // Looks the node up again after the render, so the focus has to be on the object that
    // represents "Galicia" now.
    expect(view.getEventManager().getFocus()).toBe(find(view, 'Galicia'));
  });

  it('joins several trees into one, and says that there is no data if all nodes are hidden', () => {
    const [world] = nodes;
    const view = drawTreemap({ nodes: world?.nodes ?? [], hiddenCategories: ['none'] });
    // The two trees have the values 6 and 4, so the root that the view adds above them has the
    // size 10.
    expect(view.getRootNode()?.getSize()).toBe(10);
    expect(view.getRootNode()?.isArtificialRoot()).toBe(true);
    // The nodes declare no categories, and their ID serves instead. Hiding "world" therefore hides
    // the root and with it the whole tree.
    view.render({ nodes, hiddenCategories: ['world'] }, 400, 300);
    expect(drawing.host.textContent).toBe('Nothing to show');
  });
});

// The third entry names the option that takes the renderer. A treemap uses it for its nodes, and a
// sunburst for its center.
describe.each([
  ['a treemap', drawTreemap, 'nodeContent'],
  ['a sunburst', drawSunburst, 'rootNodeContent'],
] as const)('%s', (_name, draw, option) => {
  it('shows custom content that passes clicks to its node, and hides it during animations', async () => {
    const renderer = ({ id }: Readonly<Record<string, unknown>>) => {
      const content = Object.assign(document.createElement('div'), { className: 'own', textContent: String(id) });
      content.append(document.createElement('button'));
      return content;
    };
    const options = { [option]: { renderer }, animationOnDataChange: 'alphaFade', animationDuration: 50 };
    const view: View = draw(options);
    const getCustomContents = () => [...drawing.host.querySelectorAll<HTMLElement>('.own')];
    const [first] = getCustomContents();
    const id = first?.textContent ?? '';
    const { left = 0, top = 0, width = 0 } = first?.getBoundingClientRect() ?? {};
    // The point lies inside the custom content, yet the node's own element is hit, so the content
    // lets the pointer through. The button in it still has to accept clicks, as the next line
    // checks.
    expect(document.elementFromPoint(left + width / 2, top + 2)).toBe(find(view, id).getTargetElem());
    expect(getComputedStyle(first?.querySelector('button') ?? drawing.host).pointerEvents).toBe('auto');
    // Drops the events of the first drawing, so that the wait below counts only the "ready" event
    // of the second.
    events.length = 0;
    view.render({ nodes, ...options }, 400, 300);
    const isHidden = (content: HTMLElement) => content.parentElement?.style.opacity === '0';
    expect(getCustomContents().every(isHidden)).toBe(true);
    await vi.waitFor(() => expect(eventsOf('ready')).toHaveLength(1));
    // Requires that the content still exists and is visible. The next check alone would also pass
    // if all contents were gone.
    expect(getCustomContents().map((content) => [content.textContent, isHidden(content)])).toContainEqual([id, false]);
    expect(getCustomContents().some(isHidden)).toBe(false);
  });
});

it('highlights where a dragged item would be dropped', () => {
  const [treemap, sunburst] = [drawTreemap({}), drawSunburst({})];
  const sites = [
    treemap.__showDropSiteFeedback(treemap.getNodes().at(-1)),
    sunburst.__showDropSiteFeedback(sunburst.getNodes().at(-1)),
  ];
  const sizeOf = (element: Element | undefined) => element?.getBoundingClientRect().width ?? 0;
  // A precision of -1 accepts a difference of less than 10 / 2 = 5 pixels, so the outline may be
  // slightly larger or smaller than the node.
  const sizes = [treemap, sunburst].map((view) => expect.closeTo(sizeOf(view.getNodes().at(-1)?.getTargetElem()), -1));
  expect(sites.map((site) => sizeOf(site?.getElem()))).toEqual(sizes);
  // Passing undefined takes the highlight of this view away. The one in the sunburst has to stay
  // in its parent.
  treemap.__showDropSiteFeedback(undefined);
  expect(sites.map((site) => site?.getParent())).toEqual([undefined, sunburst]);
});

describe('a sunburst', () => {
  it('can be rotated with the keyboard, and reports the angle', () => {
    drawSunburst({ rotation: 'on', startAngle: 0 });
    press(39, { altKey: true, shiftKey: true });
    // One key press reports the angle twice, first as a step and then as the final value, so an
    // application that waits for `complete` also learns about keyboard rotation.
    expect(eventsOf('rotation')).toEqual([
      { type: 'rotation', startAngle: expect.closeTo(5), complete: false },
      { type: 'rotation', startAngle: expect.closeTo(5), complete: true },
    ]);
  });

  it('moves the focus from the center to a surrounding sector with an arrow key', () => {
    const view = drawSunburst({});
    // No focus is set beforehand, so the navigation starts at the root in the center.
    press(40);
    expect(view.getEventManager().getFocus()?.getId?.()).toBe('ie');
  });

  it('stays rotated when new data arrives during a drag, and ends the drag when the mouse is released outside', () => {
    // Replaces only these two functions, so the test decides when the timeout after the drag ends,
    // while other timing keeps working normally.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const view = drawSunburst({ rotation: 'on' });
    // Hides the outer `send`, because this test needs coordinates, and targets that aren't nodes.
    const send = (target: EventTarget | null, type: string, clientX: number, clientY: number) =>
      target?.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX, clientY }));
    const { left, top } = drawing.host.getBoundingClientRect();
    // Starts 140 pixels to the right of the middle of the area at (200, 150). The move then goes
    // straight below it, a quarter turn, and ends at a height of 500, outside the 300 pixels of
    // the drawing.
    send(drawing.host.querySelector('circle'), 'mousedown', left + 340, top + 150);
    send(document.body, 'mousemove', left + 200, top + 500);
    const getPlace = () => find(view, 'Galicia').getTargetElem()?.getBoundingClientRect();
    const place = getPlace();
    // Renders in the middle of the drag and without a `startAngle`, so an implementation that went
    // back to the default angle would move "Galicia".
    view.render({ nodes, rotation: 'on' }, 400, 300);
    expect(getPlace()).toEqual(place);
    send(document.body, 'mouseup', left + 200, top + 500);
    // A move after the release must not rotate anything, so the expected events contain just one
    // step and one end.
    send(drawing.host.querySelector('circle'), 'mousemove', left + 340, top + 150);
    // The click that belongs to the drag is suppressed until this timeout.
    vi.runAllTimers();
    vi.useRealTimers();
    expect(eventsOf('rotation')).toMatchObject([{ complete: false }, { complete: true }]);
  });

  it('stops highlighting the node under the pointer when the user drills', () => {
    // With a delay of 0 the highlight is there right after the event, so the test can check it
    // without waiting.
    const view = drawSunburst({ drilling: 'on', hoverBehavior: 'dim', hoverBehaviorDelay: 0 });
    send(view, 'ie', 'mouseover');
    expect(view.getOptions().highlightedCategories).toEqual(['ie']);
    // This is the order of events that a browser sends for a double-click.
    for (const type of ['click', 'click', 'dblclick']) send(view, 'ie', type);
    expect(view.getOptions().highlightedCategories).toEqual([]);
    expect(eventsOf('categoryHighlight').at(-1)).toMatchObject({ categories: [] });
  });

  it('keeps the label of a selected node above its sector', () => {
    const view = drawSunburst({ rotation: 'on', selection: ['ie'], startAngle: 0 });
    press(39, { altKey: true, shiftKey: true });
    const name = [...drawing.host.querySelectorAll('text')].find(({ textContent }) => textContent === 'Ireland');
    const sector = find(view, 'ie').getTargetElem();
    // SVG paints later elements over earlier ones, so the label has to follow the sector in the
    // document. A label inside the sector's element would set a further bit in the result and fail
    // the comparison.
    expect(name && sector?.compareDocumentPosition(name)).toBe(Node.DOCUMENT_POSITION_FOLLOWING);
  });

  it('expands and collapses nodes', () => {
    const view = drawSunburst({});
    const options = { nodes, nodeDefaults: { showDisclosure: 'on' } } as const;
    view.render(options, 400, 300);
    view.getEventManager().setFocus(find(view, 'ie'));
    press(109);
    const [event] = eventsOf('collapse');
    const expanded = event && 'expanded' in event ? event.expanded : undefined;
    expect(event).toMatchObject({ id: 'ie' });
    // Passes the reported key set back, as the element does through its `expanded` property. "ie"
    // itself stays visible, and only its children disappear.
    view.render({ ...options, ...Object(expanded && { expanded }) }, 400, 300);
    expect([find(view, 'ie').isDrawn(), find(view, 'Munster').isDrawn()]).toEqual([true, false]);
  });
});
