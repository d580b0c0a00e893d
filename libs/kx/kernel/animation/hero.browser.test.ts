/*
 * Runs hero animations between two absolutely positioned boxes and checks the measured movement,
 * the visibility of the boxes and the cleanup. The expected numbers follow from the positions and
 * widths given to `makeBox`.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { AnimationUtils } from '../../ids/kxanimation.ts';

const { animateHero } = AnimationUtils;

function makeBox(id: string, left: number, width: number): HTMLElement {
  const box = document.createElement('div');
  box.id = id;
  Object.assign(box.style, {
    position: 'absolute',
    left: `${left}px`,
    top: '40px',
    width: `${width}px`,
    height: '20px',
  });
  return box;
}

const source = makeBox('source', 10, 50);
const target = makeBox('target', 110, 100);

beforeEach(() => document.body.append(source));

afterEach(() => {
  source.remove();
  target.remove();
});

test('moves a copy onto a target that enters the page later', async () => {
  setTimeout(() => document.body.append(target), 150);
  const finished = animateHero(source, {
    toElementSelector: '#target',
    async animateClonedElement({ clonedElement, translateX, translateY, scaleX, toElementElapsedTime }) {
      // The left edges are 110 - 10 = 100 px apart, and the widths give 100 / 50 = 2. The target
      // enters after 150 ms and is found by the next search, at 200 ms.
      expect([translateX, translateY, scaleX, toElementElapsedTime]).toEqual([100, 0, 2, 200]);
      expect(clonedElement.getBoundingClientRect()).toEqual(source.getBoundingClientRect());
      expect([source, target, clonedElement].map((box) => box.checkVisibility({ visibilityProperty: true }))).toEqual([
        false,
        false,
        true,
      ]);
      // A failed assertion above would reject with another message, so "lost" also proves that
      // they passed.
      throw new Error('lost');
    },
  });
  await expect(finished).rejects.toThrow('lost');
  await animateHero(source, { toElementSelector: '#target', duration: '30ms' });
  expect(target.checkVisibility({ visibilityProperty: true })).toBe(true);
  expect(document.querySelector('.kx-animation-host-viewport')).toBeNull();
});

test('rejects if there is no target', async () => {
  // The page is searched at 0 and at 100 ms before this rejects.
  const finished = animateHero(source, { toElementSelector: '#target', toElementWaitTime: 100 });
  await expect(finished).rejects.toThrow('toElement not found in DOM after toElementWaitTime has expired');
});
