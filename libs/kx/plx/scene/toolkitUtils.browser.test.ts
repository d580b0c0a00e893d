/*
 * Checks in a browser how images and icons are read from CSS classes, where dragged nodes are
 * drawn, and which drag data is kept. The tests share one drawing helper. Each test gets its own
 * empty style sheet, which is removed afterwards, so that its rules don't affect the next test.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Container, Displayable, Matrix, Point, Rectangle, ToolkitUtils } from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing();
let sheet: CSSStyleSheet;

beforeEach(() => {
  sheet = new CSSStyleSheet();
  document.adoptedStyleSheets.push(sheet);
});

afterEach(() => {
  document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet);
});

it('reads images from classes as soon as the style sheets define them', () => {
  // Looks up the same names again on each call. The first result, the bare class name, must not
  // stick once a rule exists.
  const read = () => [...ToolkitUtils.getImageUrls(drawing.context, ['a.png', 'plx-test-image']).values()];
  expect(read()).toEqual(['a.png', 'plx-test-image']);
  sheet.replaceSync('.plx-test-image { background-image: url("data:image/gif;base64,R0lGODdh") }');
  expect(read()).toEqual(['a.png', 'data:image/gif;base64,R0lGODdh']);
  // The lookup must leave no div behind in the host.
  expect(drawing.host.querySelector('div')).toBeNull();
});

it('reads icons with their rotation, by character or by name', () => {
  // The second icon needs two UTF-16 units, and the third has an alternative text that must not
  // become part of the character.
  sheet.replaceSync(`
    .plx-test-icon::before { content: "\\e900"; display: inline-block; transform: rotate(90deg) }
    .plx-test-wide::before { content: "\\1F600" }
    .plx-test-named::before { content: "zoom_in" / "" }`);
  const names = ['plx-test-icon', 'plx-test-wide', 'plx-test-named'];
  const icons = ToolkitUtils.getIconStyles(drawing.context, [...names, 'plx-test-none']);
  // The name without a rule is left out.
  expect([...icons.keys()]).toEqual(names);
  expect(icons.get('plx-test-named')?.character).toBe('zoom_in');
  expect(icons.get('plx-test-wide')).toEqual({ character: '😀', transform: new Matrix() });
  const turned = icons.get('plx-test-icon');
  expect(turned?.character).toBe('\ue900');
  // The icon pointed right, and now points down.
  const { x, y } = turned?.transform.transformPoint(new Point(1, 0)) ?? new Point();
  // Rotating by 90 degrees gives x = cos 90° = 0 and y = sin 90° = 1. Rounding removes the tiny
  // floating-point rest.
  expect([x, y].map(Math.round)).toEqual([0, 1]);
});

it('draws dragged nodes in their place, shifted by the margin', () => {
  const [outer, inner] = [new Container(drawing.context), new Container(drawing.context)];
  drawing.context.getStage().addChild(outer);
  outer.addChild(inner);
  outer.setTranslate(10, 0);
  inner.setTranslate(0, 20);
  const node = new Displayable(drawing.context, 'rect');
  node.SetSvgProperty('width', 5).SetSvgProperty('height', 5);
  inner.addChild(node);
  const bounds = node.getDimensions(drawing.context.getStage());
  expect(bounds).toEqual(new Rectangle(10, 20, 5, 5));
  const image = ToolkitUtils._getDragFeedbackSVG([node], { bounds, margin: 3 });
  drawing.host.append(image);
  const imageBox = image.getBoundingClientRect();
  const drawnBox = image.querySelector('rect')?.getBoundingClientRect();
  // Measured from the corner of the image, so its place on the page doesn't matter. The node's
  // offset of (10, 20) is gone, and only the margin remains.
  expect([(drawnBox?.x ?? 0) - imageBox.x, (drawnBox?.y ?? 0) - imageBox.y]).toEqual([3, 3]);
});

it('removes everything but plain values from dragged data', () => {
  const data = { id: 0, label: 'Ann', component: {}, element: drawing.host, open: () => {} };
  // The id 0 must survive, although it's falsy.
  expect(ToolkitUtils.cleanDragDataContext(data)).toEqual({ id: 0, label: 'Ann' });
});
