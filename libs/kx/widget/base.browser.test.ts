/*
 * Creates a small widget on an element outside the page and checks option access at run time,
 * while the annotated constants and the expected type error make the compiler check the option
 * types.
 */
import { BaseComponent, type BaseOptions, createWidget, getWidget } from 'kxs/kxcomponentcore';
import { expect, it } from 'vitest';

interface BoxOptions extends BaseOptions {
  size?: number;
  area?: { width: number; colour?: string };
}

class Box extends BaseComponent<BoxOptions> {
  static override readonly widgetName = 'kxBox';
  static override readonly defaults = { size: 3 };
}

it('works', () => {
  const element = document.createElement('div');
  const box = createWidget(Box, element, { area: { width: 1 } });
  const all: BaseComponent = box;
  const size: number | null = box.option('size');
  expect(size).toBe(3);
  expect(getWidget(element, Box)).toBe(box);
  // Writes one member and keeps its neighbour: `width` is still 1 afterwards.
  box.option('area.colour', 'red');
  expect(box.option('area')).toEqual({ width: 1, colour: 'red' });
  box.option({ size: 5 });
  expect(all.readOption('size')).toBe(5);
  // @ts-expect-error: sizes are numbers
  box.option('size', 'x');
});
