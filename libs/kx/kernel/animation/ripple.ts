/*
 * Lays a clipping box over the element, grows and fades a circle inside it through `play`, and
 * removes the box when the animation is over. The box must be in the document before the circle is
 * measured and placed. Since the effect sets no styles on the element itself, the result has
 * nothing to keep or revert.
 */
import './ripple.css';
import { type Effect, play } from './play.ts';

/** Converts a length to pixels. Percentages refer to `whole`. */
function lengthOf(length: string | number, whole: number): number {
  // Text without a leading number counts as 0. With a `whole` of 75, "50%" gives 37, because
  // percentages are truncated, and "12px" gives 12.
  const value = Number.parseFloat(String(length)) || 0;
  return String(length).endsWith('%') ? Math.trunc((whole * value) / 100) : value;
}

/** Shows a circle that spreads over the element from the point at `offsetX` and `offsetY`, and fades. */
export const ripple: Effect = async (element, givenOptions) => {
  const options = { duration: '400ms', timingFunction: 'ease-out', ...givenOptions };
  const { offsetWidth: width, offsetHeight: height } = element;
  const { diameter, offsetX = '50%', offsetY = '50%', color = '', endOpacity = 0 } = options;
  // A static element normally isn't the reference for absolute positions inside it, so the box
  // then needs the element's own offsets instead of 0.
  const isStatic = getComputedStyle(element).position === 'static';
  const clip = document.createElement('div');
  Object.assign(clip.style, {
    position: 'absolute',
    overflow: 'hidden',
    borderRadius: 'inherit',
    pointerEvents: 'none',
    left: `${isStatic ? element.offsetLeft : 0}px`,
    top: `${isStatic ? element.offsetTop : 0}px`,
    width: `${width}px`,
    height: `${height}px`,
  });
  const circle = document.createElement('div');
  circle.className = 'kx-animation-effect-ripple kx-animation-rippler';
  clip.append(circle);
  element.prepend(clip);

  if (diameter !== undefined) {
    const size = `${lengthOf(diameter, Math.min(width, height))}px`;
    Object.assign(circle.style, { width: size, height: size });
  }
  // Measured after the diameter is set, so that the circle's center lands on the point: 50% of 200
  // with a circle of 40 gives 80px.
  circle.style.left = `${lengthOf(offsetX, width) - circle.offsetWidth / 2}px`;
  circle.style.top = `${lengthOf(offsetY, height) - circle.offsetHeight / 2}px`;
  circle.style.backgroundColor = color;
  const startOpacity = options.startOpacity ?? getComputedStyle(circle).opacity;
  const frames = {
    transform: ['scale(0) translateZ(0)', 'scale(1) translateZ(0)'],
    opacity: [String(startOpacity), String(endOpacity)],
  } as const;
  await play(circle, frames, options);
  clip.remove();
  return { keep() {}, revert() {} };
};
