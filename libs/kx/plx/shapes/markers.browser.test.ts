import { describe, expect, it, vi } from 'vitest';
import {
  Image as DrawnImage,
  ImageLoader,
  ImageMarker,
  type ImageMarkerOptions,
  type LoadedImage,
  Rectangle,
  SimpleMarker,
  type SimpleMarkerOptions,
  SolidFill,
  Stroke,
} from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing();

const createImageUrl = (color: string, width = 6) => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="4"><path fill="${color}" d="M0 0h9v9z"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}#.`;
};
const [plain, selected, hover, hoverSelected] = [
  createImageUrl('red'),
  createImageUrl('blue'),
  createImageUrl('green'),
  createImageUrl('black'),
];

function addMarker(type: string | undefined, box: Rectangle, options?: SimpleMarkerOptions): SimpleMarker {
  const marker = new SimpleMarker(drawing.context, type, box.x, box.y, box.w, box.h, options);
  drawing.context.getStage().addChild(marker);
  return marker;
}

/** Returns the box that the browser draws, rounded to two decimals. */
function getDrawnBox(element: SVGElement): Rectangle {
  const round = (value: number) => Math.round(value * 100) / 100 + 0;
  const { x, y, width, height } = element instanceof SVGGraphicsElement ? element.getBBox() : new DOMRect();
  return new Rectangle(round(x), round(y), round(width), round(height));
}

describe('markers', () => {
  const wide = new Rectangle(10, 10, 8, 6);
  it.each<[string | undefined, SimpleMarkerOptions, Rectangle]>([
    ['circle', {}, new Rectangle(7, 7, 6, 6)],
    ['circle', { keepsAspectRatio: false }, new Rectangle(6, 7, 8, 6)],
    ['ellipse', {}, new Rectangle(6, 7, 8, 6)],
    ['square', {}, new Rectangle(6, 7, 8, 6)],
    ['square', { borderRadius: '2' }, new Rectangle(7, 7, 6, 6)],
    [undefined, { borderRadius: '2' }, new Rectangle(6, 7, 8, 6)],
    ['diamond', {}, new Rectangle(7, 7, 6, 6)],
    ['triangleUp', { keepsAspectRatio: false }, new Rectangle(6, 7, 8, 6)],
    ['plus', {}, new Rectangle(7, 7, 6, 6)],
    ['star', {}, new Rectangle(7, 7.15, 6, 5.71)],
    ['human', {}, new Rectangle(7.52, 7, 4.95, 6)],
    ['M0 0h40v20h-40z', {}, new Rectangle(7, 8.5, 6, 3)],
    ['M0 0h40v20h-40z', { keepsAspectRatio: false }, new Rectangle(6, 7, 8, 6)],
  ])('of type %s with %j are drawn around their center', (type, options, expected) => {
    const marker = addMarker(type, wide, options);
    expect(getDrawnBox(marker.getElem())).toEqual(expected);
    marker.setCenterDimensions(new Rectangle(20, 20, 16, 12));
    const grown = getDrawnBox(marker.getElem());
    for (const side of ['x', 'y', 'w', 'h'] as const) expect(grown[side]).toBeCloseTo(2 * expected[side], 1);
    expect(marker.getDimensions()).toEqual(new Rectangle(12, 14, 16, 12));
  });

  it('can be aligned with whole pixels', () => {
    const marker = addMarker('square', new Rectangle(10.4, 9.6, 7, 5), { isOnWholePixels: true });
    expect(marker.getCenterDimensions()).toEqual(new Rectangle(10, 10, 8, 6));
  });

  it('can delay drawing until the next change', () => {
    const marker = addMarker('plus', wide);
    const before = marker.getElem().getAttribute('points');
    marker.setWidth(12, true);
    expect(marker.getElem().getAttribute('points')).toBe(before);
    marker.setHeight(12);
    expect(marker.getElem().getAttribute('points')).toMatch(/^4 8 8 8 8 4 /);
  });

  it('have default borders for each state, and an inner copy that follows their shape', () => {
    const marker = addMarker('square', wide, { borderRadius: '2' });
    marker.setDataColor('#336699');
    marker.setSolidFill('#336699');
    marker.setSelected(true);
    marker.setSize(24, 18);
    const paths = [...marker.getElem().children];
    const readAttributes = (name: string) => paths.map((path) => path.getAttribute(name));
    expect(readAttributes('stroke')).toEqual(['#5A5A5A', '#FFFFFF']);
    expect(readAttributes('d')[0]).toBe(readAttributes('d')[1]);
    marker.showHoverEffect();
    expect(marker.getStroke()?.getColor()).toBe('#538cc6');
  });

  it('get an outline when they are made hollow', () => {
    const marker = addMarker('circle', wide);
    marker.setSolidFill('#336699');
    marker.setHollow('#ff0000');
    expect([marker.getFill(), marker.GetStrokeWidth()]).toEqual([SolidFill.invisibleFill(), 1]);
    marker.setHollow();
    expect([marker.getFill(), marker.getStroke()]).toEqual([new SolidFill('#336699'), undefined]);
  });
});

describe('image markers', () => {
  const addImageMarker = (options: Partial<ImageMarkerOptions> = {}) => {
    const marker = new ImageMarker(drawing.context, 10, 10, 20, 20, { source: plain, ...options });
    drawing.context.getStage().addChild(marker);
    return marker;
  };
  const getShownImages = (marker: ImageMarker) => {
    const getShownImage = () => marker.getElem().getAttribute('href');
    const steps = [
      () => marker.showHoverEffect(),
      () => marker.setSelected(true),
      () => marker.hideHoverEffect(),
      () => marker.setSelected(false),
    ];
    return steps.map((step) => {
      step();
      return getShownImage();
    });
  };

  it.each<[Partial<ImageMarkerOptions>, string[]]>([
    [
      { sourceSelected: selected, sourceHover: hover, sourceHoverSelected: hoverSelected },
      [hover, hoverSelected, selected, plain],
    ],
    [{ sourceSelected: selected }, [plain, selected, selected, plain]],
    [{}, [plain, plain, plain, plain]],
  ])('show another image when they are hovered or selected', (options, expected) => {
    expect(getShownImages(addImageMarker(options))).toEqual(expected);
  });

  it('have a border inside their edge, even after they were hollow', () => {
    const marker = addImageMarker({ borderRadius: '50%' });
    const border = () => marker.getElem().querySelector('path');
    marker.setStroke(new Stroke('red', 1, 2));
    expect(marker.getChildAt(0)?.getDimensions()).toEqual(new Rectangle(1, 1, 18, 18));
    marker.setHollow('blue', 3);
    expect([border()?.getAttribute('stroke'), marker.getDimensions().w]).toEqual(['rgb(0,0,255)', 17]);
    marker.setHollow('blue', 3);
    expect(border()?.getAttribute('stroke')).toBe('red');
    marker.setStroke(new Stroke('red', 1, 0));
    expect(border()).toBe(null);
    for (const size of [30, 40]) marker.setSize(size, size);
    expect(drawing.context.getDefs().childElementCount).toBe(1);
    marker.destroy();
    expect(drawing.context.getDefs().childElementCount).toBe(0);
  });
});

describe('images', () => {
  it('are hidden from screen readers until they have a label', () => {
    const image = new DrawnImage(drawing.context, plain, 0, 0, 10, 10);
    image.setSelected(true);
    image.showHoverEffect();
    expect([image.getNumChildren(), image.getAriaProperty('hidden')]).toEqual([0, 'true']);
    image.setAriaProperty('label', 'Logo');
    expect(image.getAriaProperty('hidden')).toBe(undefined);
  });

  it('report their size when they have loaded, and also report a failure', async () => {
    const listener = vi.fn<(image: LoadedImage) => void>();
    const url = createImageUrl('yellow', 7);
    expect([url, url].map((each) => ImageLoader.loadImage(each, listener))).toEqual([undefined, undefined]);
    await expect.poll(() => listener.mock.calls).toEqual([[{ url, width: 7, height: 4 }]]);
    expect(ImageLoader.loadImage(url, listener)).toEqual({ url, width: 7, height: 4 });
    expect(listener).toHaveBeenCalledTimes(2);
    ImageLoader.loadImage('data:image/png,broken', listener);
    await expect.poll(() => listener.mock.lastCall).toEqual([{ url: 'data:image/png,broken' }]);
  });
});
