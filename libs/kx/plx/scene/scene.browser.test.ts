/*
 * Checks in a browser what scene nodes write to the DOM: transforms, child order, paint, shared
 * definitions, labels, events and keyboard focus. The tests use one `drawing`, whose context
 * provides the stage, the element for definitions and the host element. Nodes are measured and
 * painted through `Box`, a small concrete shape, and `onStage` attaches them where a test needs
 * them on the page. Several tests count the children of `getDefs()`, so they depend on that
 * element being empty when they start.
 */
import { afterEach, describe, expect, it } from 'vitest';
import {
  Agent,
  ClipPath,
  Container,
  Context,
  Displayable,
  DisplayableUtils,
  LinearGradientFill,
  Mask,
  Matrix,
  PatternFill,
  Point,
  Rectangle,
  Shadow,
  SolidFill,
  Stroke,
  Use,
} from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing();

// The flag is set on `Agent` itself and not on a drawing, so it would carry over from the test
// that turns it on to those that follow.
afterEach(() => Agent.setEnvironmentTest(false));

/** Minimal shape: it has children, although its element can't contain others. */
class Box extends Container {
  constructor(x = 0, y = 0, width = 10, height = 10, id?: string) {
    super(drawing.context, 'rect', id, true);
    this.SetSvgProperty('x', x, 0).SetSvgProperty('y', y, 0).SetSvgProperty('width', width);
    this.SetSvgProperty('height', height);
  }

  /**
   * SVG centers a stroke on the outline, so half of its width lies outside on each side. A box at
   * 20,20 with sides of 10 and a stroke of 2 measures 19,19,12,12. The result is converted last,
   * so that the stroke is scaled together with the shape.
   */
  override GetDimensionsWithStroke(target?: Displayable): Rectangle {
    const { x, y, w, h } = DisplayableUtils.getSvgDimensions(this._elem) ?? new Rectangle();
    const halfStroke = (this.getStroke()?.getWidth() ?? 0) / 2;
    return this.ConvertCoordSpaceRect(
      new Rectangle(x - halfStroke, y - halfStroke, w + 2 * halfStroke, h + 2 * halfStroke),
      target,
    );
  }
}

/**
 * Returns the node with its own type, so that a test can create and attach it in one expression.
 */
const onStage = <Node extends Displayable>(node: Node): Node => {
  drawing.context.getStage().addChild(node);
  return node;
};
/**
 * A missing attribute appears as null in the result, so one comparison can check both values and
 * absences.
 */
const attributes = (element: Element, ...names: string[]) => names.map((name) => element.getAttribute(name));
const clipOf = (...box: [number, number, number, number]) => {
  const clip = new ClipPath('plot');
  clip.addRect(...box);
  return clip;
};

describe('transforms', () => {
  it.each(['before', 'after'])(
    'keeps a clip path in the coordinates of the parent when it is set %s the transform',
    (when) => {
      // SVG applies a clip path in the coordinates of the element that refers to it, including
      // that element's transform. On the transformed element, the 5 by 5 clip would grow to 10 by
      // 10 and start at 10,20. The clip therefore belongs on an outer element without a transform,
      // and both orders of calls must lead to the same two elements.
      const node = onStage(new Box(0, 0, 10, 10, 'bar'));
      const clip = clipOf(0, 0, 5, 5);
      if (when === 'before') node.setClipPath(clip);
      node.setScale(2, 2);
      node.setTranslate(10, 20);
      if (when === 'after') node.setClipPath(clip);
      const [outer, inner] = [node.getOuterElem(), node.getElem()];
      expect(outer.firstElementChild).toBe(inner);
      expect(outer.parentNode).toBe(drawing.context.getStage().getElem());
      expect(attributes(outer, 'id', 'clip-path')).toEqual(['bar_outer', `url(#${clip.getId()})`]);
      expect(attributes(inner, 'transform', 'clip-path')).toEqual(['matrix(2,0,0,2,10,20)', null]);
    },
  );

  it('converts coordinates between nodes', () => {
    const outer = onStage(new Container(drawing.context));
    outer.setScale(2, 2);
    const node = new Box();
    outer.addChild(node);
    node.setTranslate(5, 5);
    // The origin of the node is first moved by its own translation to 5,5 and then doubled by the
    // parent to 10,10.
    expect(node.localToStage(new Point())).toEqual(new Point(10, 10));
    expect(node.stageToLocal(new Point(10, 10))).toEqual(new Point(0, 0));
    // Measured in the parent, only the node's own translation counts. On the stage, the parent's
    // scale also doubles the position and the size, which gives 10,10,20,20.
    expect(node.getDimensions(outer)).toEqual(new Rectangle(5, 5, 10, 10));
    expect(node.getDimensions(drawing.context.getStage())).toEqual(new Rectangle(10, 10, 20, 20));
  });

  it('changes one component at a time, and removes the attribute of an identity transform', () => {
    const node = new Box();
    node.setRotation(Math.PI / 2);
    // Changing the translation must leave the rotation as it was. The angle is compared
    // approximately because it may pass through floating-point sines and cosines.
    node.setTranslateX(3);
    expect(node.getRotation()).toBeCloseTo(Math.PI / 2);
    node.setMatrix(new Matrix());
    expect(node.getElem().hasAttribute('transform')).toBe(false);
  });
});

describe('children', () => {
  // Translates each DOM child to the index of the scene child that owns it, or -1 if none does.
  // The result 0, 1, 2 proves that the document has the same order as the list of children, which
  // matters because the document order decides what is painted on top.
  const getChildIndexesInDocument = (container: Container) =>
    [...container.getContainerElem().children].map((element) =>
      [0, 1, 2, 3].map((index) => container.getChildAt(index)).findIndex((child) => child?.getOuterElem() === element),
    );

  // The index applies after the moved child has been taken out: A at 1 ends up between B and C.
  // Index 3 still means the end for a container that had three children, whereas 4 is out of
  // range, so D isn't added at all.
  it.each([
    ['A', 1, 'BAC'],
    ['A', 3, 'BCA'],
    ['C', 0, 'CAB'],
    ['A', 0, 'ABC'],
    ['D', 4, 'ABC'],
  ])('moves child %s to index %i', (name, index, expected) => {
    const container = new Container(drawing.context);
    const nodes = new Map([...'ABCD'].map((id) => [id, new Container(drawing.context, 'g', id)]));
    for (const id of 'ABC') container.addChild(nodes.get(id) ?? new Container(drawing.context));
    container.addChildAt(nodes.get(name) ?? new Container(drawing.context), index);
    const ids = Array.from({ length: container.getNumChildren() }, (_, at) => container.getChildAt(at)?.getId());
    expect(ids.join('')).toBe(expected);
    expect(getChildIndexesInDocument(container)).toEqual([0, 1, 2]);
  });

  it('wraps a shape in a group while it has children, and moves shared attributes to the group', () => {
    const shape = onStage(new Box());
    shape.setTranslate(1, 2);
    shape.setAlpha(0.5);
    shape.setAriaRole('img', true);
    shape.setMask(new Mask(new LinearGradientFill(0, ['#fff', '#000']), new Rectangle(0, 0, 9, 9)));
    // Has to be read before the child is added, because from then on `getElem()` returns the group
    // and no longer the `rect`.
    const shapeElement = shape.getElem();
    const child = new Box();
    shape.addChild(child);
    const group = shape.getElem();
    expect([...group.children]).toEqual([shapeElement, child.getElem()]);
    expect(attributes(group, 'transform', 'opacity', 'role')).toEqual(['matrix(1,0,0,1,1,2)', '0.5', 'img']);
    // The attributes must leave the shape when they go to the group. On both elements they would
    // apply twice: the shape would move by 2,4 and its opacity would drop to 0.25.
    expect(attributes(shapeElement, 'transform', 'opacity', 'role')).toEqual([null, null, null]);
    shape.removeChildren();
    expect(shape.getElem()).toBe(shapeElement);
    expect(attributes(shapeElement, 'transform', 'opacity', 'role')).toEqual(['matrix(1,0,0,1,1,2)', '0.5', 'img']);
    expect(group.isConnected).toBe(false);
  });

  it('measures children with their strokes, and ignores empty groups', () => {
    const container = onStage(new Container(drawing.context));
    const shape = new Box(20, 20);
    shape.setSolidStroke('red', 1, 2);
    // If the empty group counted as a rectangle at 0,0, the union with the shape would start there
    // and not at 19,19.
    container.addChild(new Container(drawing.context));
    container.addChild(shape);
    expect(container.getDimensionsWithStroke()).toEqual(new Rectangle(19, 19, 12, 12));
    expect(container.getDimensions()).toEqual(new Rectangle(20, 20, 10, 10));
    // Measures again with the flag on, which must not change the result.
    Agent.setEnvironmentTest(true);
    expect(container.getDimensions()).toEqual(new Rectangle(20, 20, 10, 10));
  });

  it('measures a node that is not on the page, and puts it back in its place', () => {
    const container = new Container(drawing.context);
    const shape = new Box(1, 2, 3, 4);
    // With a sibling on either side, the index shows whether the shape returned to its place. If
    // it were simply appended again, it would have index 2 and not 1.
    container.addChild(new Box());
    container.addChild(shape);
    container.addChild(new Box());
    expect(DisplayableUtils.getDimensionsForced(drawing.context, shape)).toEqual(new Rectangle(1, 2, 3, 4));
    expect(container.getChildIndex(shape)).toBe(1);
    expect(drawing.context.getStage().getNumChildren()).toBe(0);
  });
});

describe('paint', () => {
  it('shares one definition among all shapes with the same fill, and never changes its id', () => {
    const fill = new LinearGradientFill(90, ['red', 'blue'], [1, 0.5]);
    const [one, other] = [new Box(), new Box()];
    one.setFill(fill);
    other.setFill(fill);
    const definition = drawing.context.getDefs().firstElementChild;
    expect(drawing.context.getDefs().children).toHaveLength(1);
    expect(one.getElem().getAttribute('fill')).toBe(`url(#${definition?.id})`);
    // The other shape still uses the gradient here, so the definition has to stay. Only when that
    // shape gets a solid fill does the last use end.
    one.setFill();
    expect(definition?.isConnected).toBe(true);
    other.setSolidFill('rgba(0,0,0,0)', 0.3);
    expect(definition?.isConnected).toBe(false);
    // Using the same fill object again must bring back the very same element, and with it the same
    // id.
    one.setFill(fill);
    expect(drawing.context.getDefs().firstElementChild).toBe(definition);
  });

  // An angle of 720 is two full turns, so it needs no rotation and is written as end points. With
  // bounds, the gradient is defined in a unit square that is scaled and then moved: its center
  // .5,.5 lands at 10 + 50 = 60 and 20 + 25 = 45, the center of the bounds.
  it.each([
    ['a rotation', new LinearGradientFill(180, ['red', 'blue']), { gradientTransform: 'rotate(-180 .5 .5)', x1: null }],
    ['end points', new LinearGradientFill(720, ['red', 'blue']), { x1: '0%', x2: '100%', gradientTransform: null }],
    [
      'bounds',
      new LinearGradientFill(90, ['red'], undefined, [0], [10, 20, 100, 50]),
      { gradientTransform: 'translate(10 20) scale(100 50) rotate(-90 .5 .5)', gradientUnits: 'userSpaceOnUse' },
    ],
  ])('writes a gradient with %s', (_, fill, expected) => {
    new Box().setFill(fill);
    const element = drawing.context.getDefs().firstElementChild;
    expect(element).not.toBeNull();
    for (const [name, value] of Object.entries(expected)) expect(element?.getAttribute(name)).toBe(value);
  });

  it('paints a node with its own fill and stroke, regardless of those of its group', () => {
    // The group has to be on the page, since computed styles are empty for detached elements. They
    // are read instead of attributes because only they reveal a value inherited from the group,
    // such as its stroke width of 4.
    const group = onStage(new Container(drawing.context));
    group.setSolidFill('red', 0.5);
    group.setSolidStroke('red', 0.5, 4);
    const node = new Box();
    group.addChild(node);
    node.setSolidFill('blue');
    node.setSolidStroke('blue');
    const { fillOpacity, strokeOpacity, strokeWidth } = getComputedStyle(node.getElem());
    expect([fillOpacity, strokeOpacity, strokeWidth]).toEqual(['1', '1', '1px']);
  });

  it('writes the attributes of a stroke, and removes them with the stroke, except the one for a fixed width', () => {
    const node = new Box();
    node.setStroke(new Stroke('#123456', 0.5, 3, true, Stroke.getDefaultDashProps('dashed', 4), { lineJoin: 'round' }));
    const element = node.getElem();
    const names = ['stroke', 'stroke-opacity', 'stroke-width', 'stroke-dasharray', 'stroke-linejoin', 'vector-effect'];
    expect(attributes(element, ...names)).toEqual(['#123456', '0.5', '3', '8', 'round', 'non-scaling-stroke']);
    // The old stroke had dash and line properties and the new value has none, so both groups of
    // attributes count as changed and are cleared.
    node.setStroke();
    expect(attributes(element, ...names)).toEqual([null, null, null, null, null, 'non-scaling-stroke']);
  });
});

describe('shadows', () => {
  // Adds a shadow and returns the region of its filter. It reads the first filter among the
  // definitions, so no filter of an earlier shadow may be left there.
  const shadowOf = (node: Displayable, ...shadow: ConstructorParameters<typeof Shadow>) => {
    node.addDrawEffect(new Shadow(...shadow));
    const filter = drawing.context.getDefs().querySelector('filter');
    return filter ? attributes(filter, 'x', 'y', 'width', 'height', 'filterUnits') : [];
  };

  // Nulls mean that the default region of an SVG filter is enough. The small box gets a margin of
  // 8 pixels shifted by the offset of 0.5: 7.5 before it, which is 75% of 10, and 8.5 after it,
  // together 26 pixels or 260%. Percentages of a line's zero width would give no room, so its
  // region is in user space, 10 pixels to either side of x = 5.
  it.each([
    ['a large box', [0, 0, 100, 50], 1, [null, null, null, null, null]],
    ['a small box', [0, 0, 10, 10], 4, ['-75%', '-75%', '260%', '260%', null]],
    ['a line', [5, 30, 0, 10], 1, ['-5', '30', '20', '10', 'userSpaceOnUse']],
  ] as const)('get enough room around %s, on the page or not', (_, box, softness, expected) => {
    const node = new Box(...box);
    expect(shadowOf(node, 0.5, 0.5, softness, 'black')).toEqual(expected);
    node.removeAllDrawEffects();
    expect(shadowOf(onStage(node), 0.5, 0.5, softness, 'black')).toEqual(expected);
    // The node already has a shadow at this point. A second one must not add a second definition.
    node.addDrawEffect(new Shadow(1, 1, 1, 'red'));
    expect(drawing.context.getDefs().children).toHaveLength(1);
  });
});

it('keeps a definition until the last node that uses it is destroyed', () => {
  const target = new Box(0, 0, 10, 10);
  const [one, other] = [
    onStage(new Use(drawing.context, 1, 2, target)),
    onStage(new Use(drawing.context, 3, 4, target)),
  ];
  expect(one.getDimensions()).toEqual(new Rectangle(1, 2, 10, 10));
  one.destroy();
  // Destroying a node twice must release its use of the target just once. Otherwise the second
  // call would use up the release that belongs to the other node, and the target would disappear
  // too early.
  one.destroy();
  expect(target.getElem().parentNode).toBe(drawing.context.getDefs());
  other.destroy();
  expect(drawing.context.getDefs().children).toHaveLength(0);
});

it('leaves nothing behind when nodes are created and destroyed again and again', () => {
  // Shared by all odd rounds, so it is defined and released repeatedly, while even rounds create
  // new fills each time.
  const gradient = new LinearGradientFill(0, ['#fff', '#000']);
  expect(drawing.context.getDefs().childElementCount).toBe(0);
  const before = document.querySelectorAll('*').length;
  for (let round = 0; round < 200; round++) {
    const group = onStage(new Container(drawing.context));
    const shape = new Box();
    group.addChild(shape);
    group.setMask(new Mask(round % 2 ? gradient : new LinearGradientFill(0, ['red']), new Rectangle(0, 0, 9, 9)));
    group.setTranslate(1, 1);
    shape.setFill(round % 2 ? gradient : new PatternFill('smallChecker', 'red'));
    shape.addDrawEffect(new Shadow(1, 1, 1, 'black'));
    shape.setClipPath(clipOf(0, 0, 5, 5));
    shape.addChild(new Use(drawing.context, 0, 0, new Box()));
    // Proves that there is something to clean up. An odd round needs at least five definitions:
    // the mask, the gradient that mask and fill share, the filter, the clip path and the target of
    // the `Use`.
    expect(drawing.context.getDefs().childElementCount).toBeGreaterThanOrEqual(5);
    group.destroy();
    group.removeFromParent();
  }
  expect(drawing.context.getDefs().childElementCount).toBe(0);
  // Counts the elements of the whole document, so that leftovers outside the definitions are
  // noticed too.
  expect(document.querySelectorAll('*')).toHaveLength(before);
});

describe('labels', () => {
  it('are written when the node gets the keyboard focus, or immediately on touch devices', () => {
    Agent.setTouchDevice(false);
    const node = onStage(new Box(0, 0, 1, 1, 'a'));
    // The text comes from a function, so it needn't be built before it is written. A line break
    // becomes a semicolon, other tags are dropped and the states follow after a period.
    const label = Displayable.generateAriaLabel(() => 'Sales<br/><b>5</b>', ['Selected', 'Expanded']);
    node.setAriaProperty('label', label);
    expect(node.getElem().hasAttribute('aria-label')).toBe(false);
    drawing.context.setAriaRole('application');
    drawing.context.setActiveElement(node);
    expect(node.getElem().getAttribute('aria-label')).toBe('Sales; 5. Selected, Expanded');
    expect(drawing.host.getAttribute('aria-activedescendant')).toBe(node.getElem().id);
    // `aria-activedescendant` refers to an element by id, so the node carries a generated one
    // while it is active. It ends with the node's own id, `a`, and is removed when the focus moves
    // on.
    expect(node.getElem().id).toMatch(/^_plxActiveElement\d+_a$/);
    drawing.context.setActiveElement(drawing.context.getStage());
    expect(node.getElem().hasAttribute('id')).toBe(false);

    Agent.setTouchDevice(true);
    // The stage is the active node now, so this label can't have been written because of focus.
    node.setAriaProperty('label', 'Now');
    expect(node.getElem().getAttribute('aria-label')).toBe('Now');
  });

  it('refer to the active node only while it is in the drawing, even if it moves', async () => {
    const [group, node] = [onStage(new Container(drawing.context)), new Box()];
    group.addChild(node);
    drawing.context.setAriaRole('application');
    drawing.context.setActiveElement(node);
    // Moving the node takes it out of the group before it joins the stage. The reference must
    // survive this short absence, so it is checked after a microtask and not in between.
    onStage(node);
    await Promise.resolve();
    expect(drawing.host.getAttribute('aria-activedescendant')).toBe(node.getElem().id);
    group.addChild(node);
    // Here the node leaves the page only indirectly, with its group, and the reference must still
    // be dropped.
    group.removeFromParent();
    await Promise.resolve();
    expect(drawing.host.hasAttribute('aria-activedescendant')).toBe(false);
  });

  it('are not replaced if they come from the application', () => {
    drawing.context.setAriaLabel('Chart <1>');
    drawing.context.setAriaLabel('Chart 2');
    expect(drawing.host.getAttribute('aria-label')).toBe('Chart 2');
    // The context may replace a label that it wrote itself, as above, but this one was on the
    // element before the context existed.
    const other = document.createElement('div');
    other.ariaLabel = 'Mine';
    new Context(other).setAriaLabel('Chart');
    expect(other.ariaLabel).toBe('Mine');
  });
});

it('passes the same event to all listeners, with the node as its target', () => {
  const node = onStage(new Box());
  const receivedEvents: unknown[] = [];
  const record = (event: { type: string; target?: unknown }) => receivedEvents.push(event);
  node.addEvtListener('click', record);
  drawing.context.getStage().addEvtListener('click', record);
  // The event has to bubble to reach the stage as well. Each node has its own native listener, so
  // both must obtain the same toolkit event for one native event.
  node.getElem().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(receivedEvents).toHaveLength(2);
  expect(receivedEvents[0]).toBe(receivedEvents[1]);
  expect(receivedEvents[0]).toMatchObject({ type: 'click', target: node });
  node.removeEvtListener('click', record);
  // This event doesn't bubble, because the stage is still listening and would raise the count to
  // 3.
  node.getElem().dispatchEvent(new MouseEvent('click'));
  expect(receivedEvents).toHaveLength(2);
});

it('detects whether the drawing is visible', () => {
  expect([drawing.context.isReadyToRender(), drawing.context.isOffscreen()]).toEqual([true, false]);
  drawing.host.style.top = '-9999px';
  // Without an argument, the answer from before the move is still returned. Passing `true` makes
  // the context determine it again.
  expect([drawing.context.isOffscreen(), drawing.context.isOffscreen(true)]).toEqual([false, true]);
  drawing.host.style.display = 'none';
  expect(drawing.context.isReadyToRender()).toBe(false);
});

it('moves the keyboard focus between the components of a drawing', () => {
  const [chart, legend] = [new Container(drawing.context), new Container(drawing.context)];
  drawing.context.setKeyboardFocusArray([chart, legend]);
  // The focus starts at the first component, the chart, so one step leads to the legend and a
  // second finds nothing and leaves the focus there.
  expect(drawing.context.nextKeyboardFocus()).toBe(legend);
  expect(drawing.context.nextKeyboardFocus()).toBeUndefined();
  expect(drawing.context.getCurrentKeyboardFocus()).toBe(legend);
  drawing.context.resetCurrentKeyboardFocus({ key: 'Tab', shiftKey: false });
  expect(drawing.context.getCurrentKeyboardFocus()).toBe(chart);
  expect(drawing.context.setCurrentKeyboardFocus(new Container(drawing.context))).toBe(false);
});

it('compares fills by value', () => {
  // Each call creates a new fill with a new matrix, so comparing by identity would fail at either
  // level.
  const fill = () => new PatternFill('largeDiamond', 'red', undefined, new Matrix(2));
  expect(fill().equals(fill())).toBe(true);
  expect(fill().equals(new PatternFill('largeDiamond', 'red'))).toBe(false);
  expect(new SolidFill('red').equals(new SolidFill('red', 0.5))).toBe(false);
});
