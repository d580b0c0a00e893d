/*
 * Builds the keyframes of the fade, slide, zoom and flip effects and hands them to `play`. Each
 * keyframe property has a start and an end value, and the effects for leaving run toward the state
 * from which those for entering begin. Slides read the size of the element when they start, so it
 * must be laid out by then.
 */
import { getReadingDirection } from '../dom/readingDirection.ts';
import type { EffectOptions } from './animationOptions.ts';
import { combineEffects, type Effect, type Frames, play, withEnterTiming, withLeaveTiming } from './play.ts';

export const fadeIn = withEnterTiming((element, options) =>
  play(element, { opacity: [String(options.startOpacity ?? 0), '1'] }, options),
);

export const fadeOut = withLeaveTiming((element, options) => play(element, { opacity: ['1', '0'] }, options));

/** Returns the position from which an element slides in, or to which it slides out. */
function slideOffset(element: HTMLElement, options: EffectOptions, isEntering: boolean): string {
  const { direction = 'start', offsetX, offsetY } = options;
  // Explicit offsets win over the direction and are used as written, without mirroring for
  // right-to-left pages or for leaving. A missing one counts as 0.
  if (offsetX || offsetY) return `translate(${offsetX || '0'},${offsetY || '0'}) translateZ(0)`;
  const { offsetWidth, offsetHeight } = element;
  const sign = isEntering ? 1 : -1;
  const startSign = getReadingDirection() === 'rtl' ? -sign : sign;
  // The direction names the way the element moves. Toward "left", an element 200 px wide enters
  // from 200 px on the right, and leaves to -200 px. Only "start" and "end" trade sides on
  // right-to-left pages. An unknown direction gives 0 on both axes, so nothing moves.
  const x = { left: sign, right: -sign, start: startSign, end: -startSign }[direction] ?? 0;
  const y = { top: sign, bottom: -sign }[direction] ?? 0;
  return `translate(${x * offsetWidth}px,${y * offsetHeight}px) translateZ(0)`;
}

const inPlace = 'translate(0,0) translateZ(0)';

export const slideIn = withEnterTiming((element, options) =>
  play(element, { transform: [slideOffset(element, options, true), inPlace] }, options),
);

export const slideOut = withLeaveTiming((element, options) =>
  play(element, { transform: [inPlace, slideOffset(element, options, false)] }, options),
);

function zoomFrames({ axis = 'both', transformOrigin = 'center' }: EffectOptions, first: number, last: number): Frames {
  // Any axis other than "both" and "x" scales vertically.
  const scale = { both: 'scale', x: 'scaleX' }[axis] ?? 'scaleY';
  return {
    transform: [`${scale}(${first}) translateZ(0)`, `${scale}(${last}) translateZ(0)`],
    transformOrigin: [transformOrigin, transformOrigin],
  };
}

export const zoomIn = withEnterTiming((element, options) => play(element, zoomFrames(options, 0, 1), options));

export const zoomOut = withLeaveTiming((element, options) => play(element, zoomFrames(options, 1, 0), options));

const backfaceClass = 'kx-animation-backface';

function flip(element: HTMLElement, options: EffectOptions, startAngle: string, endAngle: string) {
  const { axis, perspective = '2000px', backfaceVisibility = 'hidden', transformOrigin = 'center' } = options;
  const rotation = (angle: string) => `perspective(${perspective}) ${axis === 'x' ? 'rotateX' : 'rotateY'}(${angle})`;
  // Equal start and end values hold a style constant during the whole effect.
  const frames = {
    transform: [rotation(startAngle), rotation(endAngle)],
    backfaceVisibility: [backfaceVisibility, backfaceVisibility],
    transformOrigin: [transformOrigin, transformOrigin],
  } as const;
  return play(element, frames, options);
}

/** Turns an element or each of its children. The back of a card is always turned by 180° less than its front. */
function flipWith(defaultStart: string, defaultEnd: string): Effect {
  return async (element, options) => {
    const { startAngle = defaultStart, endAngle = defaultEnd } = options;
    if (options.flipTarget !== 'children') return flip(element, options, startAngle, endAngle);
    const faces = [...element.children].filter((child) => child instanceof HTMLElement);
    const flips = faces.map((face) => {
      // With the defaults of `flipIn`, the front turns from -180° to 0° while the back turns from
      // -360° to -180°. The browser does the subtraction, so the angle may have any CSS unit.
      const getFaceAngle = (angle: string) =>
        face.classList.contains(backfaceClass) ? `calc(${angle} - 180deg)` : angle;
      return flip(face, options, getFaceAngle(startAngle), getFaceAngle(endAngle));
    });
    return combineEffects(await Promise.all(flips));
  };
}

export const flipIn = withEnterTiming(flipWith('-180deg', '0deg'));
export const flipOut = withLeaveTiming(flipWith('0deg', '180deg'));
