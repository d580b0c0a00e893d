/*
 * Checks the drawing behaviour of shapes in a real SVG document: strokes and copies for selection
 * and hover, hollow outlines, measured boxes, and where an aria label ends up. Tests build a shape
 * on the shared drawing, change its state through its setters, and then read attributes from the
 * resulting elements, because stroke widths and grown boxes show there and not in the getters.
 * Many of them start from the same bar and derive their expected numbers from its box and stroke
 * widths. State is usually switched on and off again, so that leftovers of the first change are
 * noticed too.
 */
import { describe, expect, it } from 'vitest';
import {
  Agent,
  Circle,
  Container,
  type Context,
  CSSStyle,
  Line,
  LinearGradientFill,
  Path,
  Polygon,
  Polyline,
  Rect,
  Rectangle,
  type Shape,
  SolidFill,
  Stroke,
  type StrokeAlignment,
} from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing();

const onStage = <Node extends Shape>(shape: Node): Node => {
  drawing.context.getStage().addChild(shape);
  return shape;
};
const strokeOf = (width: number, color = '#000000') => new Stroke(color, 1, width);
/** Returns the element of the shape, then that of its copy. */
const elementsOf = (shape: Shape, tag: string) => [...shape.getOuterElem().querySelectorAll(tag)];
/**
 * A missing attribute or a missing element reads as 0, so an x or y that is left out because it is
 * 0 still compares equal.
 */
const numbersOf = (element: Element | undefined, ...names: string[]) =>
  names.map((name) => Number(element?.getAttribute(name) ?? 0));
/**
 * The search covers descendants only. It finds both rectangles while a group surrounds the shape
 * and its copy, but nothing once the outer element is the rectangle itself. Tests of the plain
 * state therefore read getElem() or a saved element.
 */
const strokeWidthsOf = (shape: Shape) =>
  elementsOf(shape, 'rect').map((element) => element.getAttribute('stroke-width'));

/**
 * Every state has its own stroke widths, so a width read from an element tells which stroke is in
 * use. In the hover and selected pairs, the first stroke goes to the copy and the second to the
 * shape's own element.
 */
function newBar(): Rect {
  const bar = onStage(new Rect(drawing.context, 10, 20, 30, 40));
  bar.setSolidFill('#336699');
  bar.setStroke(strokeOf(2));
  bar.setHoverStroke(strokeOf(1.25), strokeOf(3.5));
  bar.setSelectedStroke(strokeOf(1.5), strokeOf(4.5, '#5a5a5a'));
  return bar;
}

describe('selected and hovered shapes', () => {
  it('have a copy with another stroke, and get their original stroke back afterwards', () => {
    const bar = newBar();
    bar.showHoverEffect();
    expect(strokeWidthsOf(bar)).toEqual(['3.5', '1.25']);
    bar.setSelected(true);
    // 4.25 is none of the widths that newBar sets. No stroke is given for selected and hovered
    // together, so the shape has to derive one, while the copy keeps its hover width of 1.25.
    expect(strokeWidthsOf(bar)).toEqual(['4.25', '1.25']);
    bar.hideHoverEffect();
    expect(strokeWidthsOf(bar)).toEqual(['4.5', '1.5']);
    bar.setX(50);
    bar.setSolidFill('#ff0000');
    // Both elements are saved while the copy exists, because ownElement is needed again after the
    // selection has ended.
    const [ownElement, copy] = elementsOf(bar, 'rect');
    expect([ownElement, copy].map((element) => [...numbersOf(element, 'x'), element?.getAttribute('fill')])).toEqual([
      [50, '#ff0000'],
      [50, '#ff0000'],
    ]);
    expect(strokeWidthsOf(bar)).toEqual(['4.5', '1.5']);
    bar.setSelected(false);
    expect(bar.getOuterElem()).toBe(ownElement);
    expect(ownElement?.getAttribute('stroke-width')).toBe('2');
  });

  it.each<[StrokeAlignment, number, number, number]>([
    ['outer', 1, 3.75, 0.75],
    ['inner', -1, -2.25, -5.25],
    ['center', 0, 0, 0],
  ])(
    'have a border next to that of their copy with the alignment "%s"',
    (alignment, plainGrowth, selectedGrowth, copyGrowth) => {
      // The two borders have to touch without overlapping. With "outer", the copy's stroke of 1.5
      // grows its box by 0.75, and the stroke of 4.5 lies around it: 1.5 + 4.5 / 2 = 3.75. With
      // "inner", the order is reversed: the shape shrinks by 4.5 / 2 = 2.25 and the copy by 4.5 +
      // 1.5 / 2 = 5.25.
      const bar = newBar();
      bar.setStrokeAlignment(alignment);
      const grownBox = (by: number) => [10 - by, 20 - by, 30 + 2 * by, 40 + 2 * by];
      const boxes = () => elementsOf(bar, 'rect').map((element) => numbersOf(element, 'x', 'y', 'width', 'height'));
      expect(numbersOf(bar.getElem(), 'x', 'y', 'width', 'height')).toEqual(grownBox(plainGrowth));
      bar.setSelected(true);
      expect(boxes()).toEqual([grownBox(selectedGrowth), grownBox(copyGrowth)]);
      // Only the drawn box moves with the alignment. The getters go on returning the position and
      // size that were set.
      expect([bar.getX(), bar.getWidth()]).toEqual([10, 30]);
      bar.setSelected(false);
      expect(numbersOf(bar.getElem(), 'x', 'y', 'width', 'height')).toEqual(grownBox(plainGrowth));
    },
  );

  it('stay visible if they are smaller than their inner borders', () => {
    // With a width of 3, the usual inset would give 3 - 2 * 2.25 = -1.5 for the shape and 3 - 2 *
    // 5.25 = -7.5 for the copy, so both widths need a lower limit above 0.
    const bar = newBar().setWidth(3);
    bar.setStrokeAlignment('inner');
    bar.setSelected(true);
    const widths = elementsOf(bar, 'rect').flatMap((element) => numbersOf(element, 'width'));
    expect(Math.min(...widths.map(Number))).toBeGreaterThan(0);
  });

  it('are drawn by style sheets if they have a feedback class', () => {
    const bar = newBar();
    bar.setClassName('bar kx-plx-default-border-color');
    bar.setFeedbackClassName('kx-plx-selectable');
    bar.setSelected(true);
    bar.showHoverEffect();
    expect(elementsOf(bar, 'rect').map((element) => element.getAttribute('class'))).toEqual([
      'bar kx-plx-default-border-color kx-plx-selectable kx-selected kx-hover',
      'bar kx-selected kx-plx-selectable-inner-shape kx-hover',
    ]);
    // Both elements keep the plain width of 2, although newBar sets strokes for both states. With
    // a feedback class, the state shows in the class names alone.
    expect(strokeWidthsOf(bar)).toEqual(['2', '2']);
    bar.setSelected(false);
    bar.hideHoverEffect();
    expect(bar.getElem().getAttribute('class')).toBe('bar kx-plx-default-border-color kx-plx-selectable');
  });

  it('do not count the copy among their children', () => {
    const bar = newBar();
    bar.showHoverEffect();
    const [label, mark, other] = [
      new Container(drawing.context),
      new Container(drawing.context),
      new Container(drawing.context),
    ];
    bar.addChildAt(label, 0);
    bar.addChildAt(mark, 0);
    // Adding the second child at 0 pushes the first one to 1. A container that was never added has
    // the index -1.
    expect([mark, label, other].map((child) => bar.getChildIndex(child))).toEqual([0, 1, -1]);
    expect(bar.getChildAt(1)).toBe(mark);
    expect(bar.removeChildAt(0)).toBe(mark);
    bar.hideHoverEffect();
    expect(bar.getChildAt(0)).toBe(label);
  });

  it('leave no SVG definitions behind', () => {
    const fills = [new LinearGradientFill(0, ['red', 'blue']), new LinearGradientFill(0, ['blue', 'red'])];
    // The shape is destroyed once with its copy and once without it, since both ways have to
    // release the gradient. The second round also reuses the fills whose definitions the first
    // round removed.
    for (const isSelectedAtTheEnd of [true, false]) {
      const bar = newBar();
      bar.setSelected(true);
      for (const fill of fills) bar.setFill(fill);
      bar.setWidth(50);
      bar.setSelected(isSelectedAtTheEnd);
      // Only the gradient of the last fill remains. The shape and its copy share one definition,
      // and replacing a fill removes the previous one.
      expect(drawing.context.getDefs().childElementCount).toBe(1);
      bar.destroy();
      bar.removeFromParent();
      expect(drawing.context.getDefs().childElementCount).toBe(0);
    }
  });
});

describe('hollow shapes', () => {
  it.each<[string | undefined, string]>([
    ['rgba(255,0,0,0.5)', 'rgb(255,0,0)'],
    [undefined, '#336699'],
    ['var(--accent)', 'var(--accent)'],
  ])('have an outline (color: %s), and can be filled again', (color, expected) => {
    // Without a color, the outline takes that of the solid fill, here #336699. A translucent color
    // loses its opacity, and a custom property passes through unchanged.
    const bar = newBar();
    const [fill, stroke] = [bar.getFill(), bar.getStroke()];
    bar.setHollow(color, 3);
    expect([bar.isHollow(), bar.getFill(), bar.getStroke()?.getColor(), bar.getStroke()?.getWidth()]).toEqual([
      true,
      SolidFill.invisibleFill(),
      expected,
      3,
    ]);
    // A second call switches back and ignores its arguments: neither blue nor the width 1 is used.
    bar.setHollow('blue', 1);
    expect([bar.isHollow(), bar.getFill(), bar.getStroke()]).toEqual([false, fill, stroke]);
  });

  it('show a square instead of a line', () => {
    const line = onStage(new Line(drawing.context, 30, 10, 10, 10));
    line.setStroke(strokeOf(2, 'red'));
    line.setTranslate(5, 5);
    const lineElement = line.getElem();
    line.setHollow();
    const square = line.getElem();
    // The line runs from x = 30 to x = 10 at y = 10. Its length of 20 becomes the side of the
    // square, which is centered on the line: x = 10, y = 10 - 20 / 2 = 0.
    expect(numbersOf(square, 'x', 'y', 'width', 'height')).toEqual([10, 0, 20, 20]);
    expect([square.getAttribute('stroke'), lineElement.isConnected]).toEqual(['red', false]);
    // The line's element is detached at this point, so the new translation has to reach it when it
    // returns. Otherwise it would still have the old offset of 5.
    line.setTranslate(6, 5);
    line.setHollow();
    expect([line.getElem(), lineElement.getAttribute('transform'), square.isConnected]).toEqual([
      lineElement,
      'matrix(1,0,0,1,6,5)',
      false,
    ]);
  });
});

describe('geometry', () => {
  it.each<[string, (context: Context) => Shape, Rectangle]>([
    ['rectangle', (context) => new Rect(context, 1, 2, 3, 4), new Rectangle(1, 2, 3, 4)],
    ['circle', (context) => new Circle(context, 10, 10, 4), new Rectangle(6, 6, 8, 8)],
    ['line', (context) => new Line(context, 9, 1, 2, 1), new Rectangle(2, 1, 7, 0)],
    ['polygon', (context) => new Polygon(context, [0, 0, 6, 0, 3, 5]), new Rectangle(0, 0, 6, 5)],
    ['polyline', (context) => new Polyline(context, [0, 0, 6, 0, 3, 5]), new Rectangle(0, 0, 6, 5)],
    ['path', (context) => new Path(context, 'M1 1h5v6z'), new Rectangle(1, 1, 5, 6)],
  ])('is the same for a %s and its copy', (_name, create, box) => {
    const shape = onStage(create(drawing.context));
    shape.setStroke(strokeOf(2));
    expect(shape.getDimensions()).toEqual(box);
    expect(onStage(shape.copyShape()).getDimensions()).toEqual(box);
    // Half of the stroke width of 2 lies outside the box on each side, which adds 1 to every edge
    // and 2 to each length.
    const withStroke = new Rectangle(box.x - 1, box.y - 1, box.w + 2, box.h + 2);
    expect(shape.getDimensionsWithStroke()).toEqual(withStroke);
    // Children count towards the dimensions. All boxes in the table lie between x = 0 and x = 14,
    // so the child from 0 to 20 alone decides the width.
    shape.addChild(new Rect(drawing.context, 0, 0, 20, 1));
    expect(shape.getDimensions().w).toBe(20);
  });

  it.each([
    [
      [0, 5, 9, 5],
      [9, 5.001],
    ],
    [
      [4, 5, 4, 5],
      [4.001, 5],
    ],
    [
      [4, 5, 6, 7],
      [6, 7],
    ],
  ])('of the line %j with a class ends at %j', ([x1, y1, x2, y2], end) => {
    // A horizontal line gets 0.001 added to its y2, so its box has some height. If both ends
    // coincide, only x2 moves, and a slanted line stays as it is.
    const line = new Line(drawing.context, x1, y1, x2, y2);
    line.setClassName('axis');
    expect([line.getX2(), line.getY2()]).toEqual(end);
  });

  it('of a path can be set as text or as a list of commands', () => {
    const path = new Path(drawing.context, ['M', 1, 2, 'L', 3, 4]);
    expect(path.getCmds()).toBe('M 1 2 L 3 4');
    expect(path.setCmds('M5,6z').getCommandsArray()).toEqual(['M', 5, 6, 'z']);
    // An empty text is ignored, and the path keeps its previous commands.
    expect(path.setCmds('').getCmds()).toBe('M5,6z');
  });

  it('takes the corners of a rectangle from a style', () => {
    const rect = new Rect(drawing.context);
    rect.setCSSStyle(new CSSStyle('border-radius: 4px / 8px; background-color: red'));
    // The part before the slash is the horizontal radius and the part after it the vertical one.
    // The background color reaches the fill attribute without becoming a fill object, so getFill()
    // still returns undefined.
    expect([rect.getRx(), rect.getRy(), rect.getElem().getAttribute('fill')]).toEqual(['4px', '8px', '#ff0000']);
    expect(rect.getFill()).toBe(undefined);
  });
});

it.each([true, false])(
  "labels a polygon's group on touch devices, and the polygon itself on others (touch: %s)",
  (isPhone) => {
    // This setting is global and outlives the test. The case with false runs last, so it is also
    // the value that remains.
    Agent.setTouchDevice(isPhone);
    const polygon = onStage(new Polygon(drawing.context, [0, 0, 6, 0, 3, 5]));
    polygon.setAriaProperty('label', 'Norway', true);
    expect([polygon.getElem().tagName, polygon.getElem().getAttribute('aria-label')]).toEqual([
      isPhone ? 'g' : 'polygon',
      'Norway',
    ]);
  },
);
