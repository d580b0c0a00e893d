/*
 * Checks in a real browser what styles and mixed colors turn into once they are on an element,
 * since the results depend on how the browser parses and computes them.
 */
import { expect, it } from 'vitest';
import { ColorUtils, CSSStyle } from '../../ids/kxplx-toolkit.ts';

it('replaces "thin" and "auto" by lengths in pixels, and keeps plain numbers', () => {
  const element = document.createElement('div');
  new CSSStyle(
    'border: thin solid red; margin: auto; padding: 1px 2px; line-height: 1.5; background-image: linear-gradient(90deg, red, blue)',
  ).applyStylesToElement(element);
  const { borderWidth, margin, paddingLeft, lineHeight, backgroundImage } = element.style;
  expect([borderWidth, margin, paddingLeft, lineHeight]).toEqual(['2px', '8px', '2px', '1.5']);
  // The parser takes "90deg" as a start at the bottom, so the gradient runs upwards, which CSS
  // writes as 0deg.
  expect(backgroundImage).toMatch(/^linear-gradient\(0deg/);
});

it('writes an inline style, including custom properties', () => {
  const element = document.createElementNS('http://www.w3.org/2000/svg', 'g');
  CSSStyle.applyCssObjectToElement({ fontSize: '14px', 'font-weight': 700, '--tone': 'red' }, element);
  expect(element.style.cssText).toBe('font-size: 14px; font-weight: 700; --tone: red;');
});

it('lets the browser mix colors that only the browser can read', () => {
  const shape = document.createElementNS('http://www.w3.org/2000/svg', 'rect');
  const root = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  // Computed styles are only available for elements in the page, and the shape must inherit
  // "--tone" from the root.
  document.body.append(root);
  root.append(shape);
  root.style.setProperty('--tone', '#800000');
  shape.setAttribute('fill', ColorUtils.getBrighter('var(--tone)', 0.5));
  shape.setAttribute('stroke', ColorUtils.setAlpha('var(--tone)', 0.5));
  // The computed style is live, so both values are read before the root is removed.
  const { fill, stroke } = getComputedStyle(shape);
  root.remove();
  // Red is 128 / 255, about 0.502. Halfway to white, it becomes about 0.75, and the other channels
  // become 0.5.
  expect(fill).toMatch(/srgb 0\.75\d* 0\.5 0\.5/);
  expect(stroke).toMatch(/srgb 0\.50\d* 0 0 \/ 0\.5/);
});
