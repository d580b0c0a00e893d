/*
 * Runs the animation functions in a browser and compares computed styles directly after the call,
 * when the first frame must already apply, and after the promise has resolved. Each test gets a
 * fresh element of 200 by 100 px, from which the expected offsets and sizes follow. Tests with a
 * component also check its events and the callback through which a listener ends an animation
 * itself.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { AnimationUtils } from '../../ids/kxanimation.ts';

const { startAnimation } = AnimationUtils;
const short = { duration: '40ms' };

let element: HTMLElement;

beforeEach(() => {
  element = document.createElement('div');
  element.innerHTML = '<p>front</p><p class="kx-animation-backface">back</p>';
  Object.assign(element.style, { width: '200px', height: '100px' });
  document.body.append(element);
});

afterEach(() => {
  element.remove();
  // The right-to-left test sets this on the root element, so it would carry over to later tests.
  document.documentElement.removeAttribute('dir');
});

/**
 * Lists only the styles that differ from those of a plain element. An empty text therefore means
 * that no effect is visible.
 */
function getChangedStyles(target: Element): string {
  const { opacity, transform, maxHeight, maxWidth, overflow } = getComputedStyle(target);
  const look = { opacity, transform, maxHeight, maxWidth, overflow };
  const defaults = { opacity: '1', transform: 'none', maxHeight: 'none', maxWidth: 'none', overflow: 'visible' };
  return Object.entries(look)
    .filter(([name, value]) => value !== Reflect.get(defaults, name))
    .map(([name, value]) => `${name} ${value}`)
    .join('; ');
}

const translation = (x: number, y: number) => `transform matrix(1, 0, 0, 1, ${x}, ${y})`;

// An element slides in from the side opposite to its direction: with "right", it starts its full
// width of 200 px to the left. `collapse` begins at the natural height of 100 px, where `expand`
// ends.
test.each<[Exclude<keyof typeof AnimationUtils, 'startAnimation' | 'animateHero'>, object, string]>([
  ['fadeIn', {}, 'opacity 0'],
  ['slideIn', {}, translation(200, 0)],
  ['slideIn', { direction: 'right' }, translation(-200, 0)],
  ['slideIn', { direction: 'bottom' }, translation(0, -100)],
  ['slideIn', { offsetY: '300px' }, translation(0, 300)],
  ['zoomIn', {}, 'transform matrix(0, 0, 0, 0, 0, 0)'],
  ['zoomIn', { axis: 'y' }, 'transform matrix(1, 0, 0, 0, 0, 0)'],
  ['expand', {}, 'maxHeight 0px; overflow hidden'],
  ['expand', { direction: 'both', startMaxHeight: '20px' }, 'maxHeight 20px; maxWidth 0px; overflow hidden'],
  ['collapse', {}, 'maxHeight 100px; overflow hidden'],
])('%s with %o begins at %s and restores the element afterwards', async (name, options, expected) => {
  // The markup includes the inline styles, so an effect must take back whatever it wrote to the
  // element.
  const before = element.outerHTML;
  const finished = AnimationUtils[name](element, { ...short, ...options });
  expect(getChangedStyles(element)).toBe(expected);
  await finished;
  expect([getChangedStyles(element), element.outerHTML]).toEqual(['', before]);
});

test('slides in from the other side in right-to-left pages', async () => {
  document.documentElement.dir = 'rtl';
  const finished = AnimationUtils.slideIn(element, short);
  expect(getChangedStyles(element)).toBe(translation(-200, 0));
  await finished;
});

test('moves an element relative to its own transform, and can leave it there', async () => {
  element.style.transform = 'translate(0px, 50px)';
  // The offset is added to the element's own 50 px, which gives 10 and 50. The end must be kept
  // without an animation that stays active, so `getAnimations` has to be empty.
  await AnimationUtils.slideOut(element, { ...short, offsetX: '10px', persist: 'all' });
  expect([getChangedStyles(element), element.getAnimations()]).toEqual([translation(10, 50), []]);
});

test('turns the back of a card by 180° less than its front', async () => {
  const finished = AnimationUtils.flipOut(element, { ...short, flipTarget: 'children', perspective: 'none' });
  const [front, back] = [...element.children].map((face) => getComputedStyle(face).transform);
  // For a turn around the y axis, m11 is the cosine of the angle. `flipOut` starts the front at
  // 0°, which gives 1, and the back at -180°, which gives -1.
  expect(new DOMMatrix(front).m11).toBeCloseTo(1);
  expect(new DOMMatrix(back).m11).toBeCloseTo(-1);
  await finished;
});

test('expands a table row by resizing the content of its cells', async () => {
  element.innerHTML = '<table><tr><td>a <b>b</b></td></tr></table>';
  const [row, cell] = element.querySelectorAll<HTMLElement>('tr, td');
  if (!row || !cell) throw new Error('No row');
  // This height would normally hold the row open, so less than 10 px during the animation shows
  // that it has no effect then. It must apply again afterwards.
  row.style.height = '60px';
  cell.style.padding = '4px';
  const before = element.innerHTML;
  const finished = AnimationUtils.expand(row, short);
  expect(row.offsetHeight).toBeLessThan(10);
  await finished;
  expect([element.innerHTML, row.offsetHeight]).toEqual([before, 60]);
});

test('spreads a ripple from its point, then removes it', async () => {
  const before = element.innerHTML;
  const finished = AnimationUtils.ripple(element, { ...short, diameter: '50%', offsetX: '30px', offsetY: '20px' });
  // The circle reaches 25 px to each side of its center, so `left` is 30 - 25 = 5 and `top` is 20
  // - 25 = -5.
  const circle = element.querySelector<HTMLElement>('.kx-animation-rippler');
  // The circle has a diameter of 50 px, and its center is at 30 px and 20 px.
  expect([circle?.style.left, circle?.style.top, circle?.style.width]).toEqual(['5px', '-5px', '50px']);
  await finished;
  expect(element.innerHTML).toBe(before);
});

/** Returns a component that records its events. With `preventsDefault`, its listeners prevent the default. */
function makeComponent(preventsDefault = false) {
  const events: string[] = [];
  let end: unknown;
  const component = {
    _trigger(type: string, _: Event | null, detail: object) {
      events.push(`${type} ${Reflect.get(detail, 'action')}`);
      // Keeps the first callback that an event brings. Later events don't replace it.
      end ??= Reflect.get(detail, 'endCallback');
      return !preventsDefault;
    },
  };
  return { component, events, end: () => typeof end === 'function' && end() };
}

test('sets classes and fires events even for an action without effects', async () => {
  const { component, events } = makeComponent();
  const finished = startAnimation(element, 'open', 'none', component);
  expect(element.className).toBe('kx-animate-open');
  expect(await finished).toBe(true);
  expect([element.className, events]).toEqual(['', ['animateStart open', 'animateEnd open']]);
});

test('lets a listener take over an animation, and restores the styles of the element afterwards', async () => {
  const { component, events, end } = makeComponent(true);
  const finished = startAnimation(element, 'open', 'fadeIn', component);
  expect(getChangedStyles(element)).toBe('');
  // While a listener is in charge, time alone must not end the animation. It ends when `end` runs
  // the callback.
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(events).toEqual(['animateStart open']);
  element.style.opacity = '0';
  end();
  expect(await finished).toBe(true);
  expect(getChangedStyles(element)).toBe('');
});

test('runs the effects of one action together, with shared options', async () => {
  // The unknown name and null are skipped, which leaves two animations. `slideOut` has no options
  // of its own and takes 40 ms and 10 ms from the first request.
  const requests = [{ effect: 'fadeOut', duration: '40ms', delay: '10ms' }, 'unknown', null, 'slideOut'];
  const finished = startAnimation(element, 'close', requests);
  const timings = element.getAnimations().map((animation) => animation.effect?.getTiming());
  expect(timings).toMatchObject([1, 2].map(() => ({ duration: 40, delay: 10 })));
  await finished;
  expect([getChangedStyles(element), element.className]).toEqual(['', '']);
});

test('waits for transitions in the style sheet', async () => {
  const sheet = new CSSStyleSheet();
  // The rule declares a transition but changes no opacity, so no transition event can be relied
  // on. The wait has to follow from the declared duration.
  sheet.replaceSync('.kx-animate-open-active { transition: opacity 50ms }');
  document.adoptedStyleSheets.push(sheet);
  onTestFinished(() => {
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet);
  });
  const start = performance.now();
  await startAnimation(element, 'open', []);
  // The transition takes 50 ms. The animation ends 100 ms later.
  expect(performance.now() - start).toBeGreaterThan(149);
});

test('shows the end of an animation immediately if the user prefers reduced motion', async () => {
  const media = vi.spyOn(window, 'matchMedia').mockReturnValue({ ...matchMedia('all'), matches: true });
  const start = performance.now();
  // Delay and duration would take 3 s together. Ending within 500 ms shows that both are skipped,
  // and "all" keeps the final opacity for the check.
  await AnimationUtils.fadeOut(element, { duration: '2s', delay: '1s', persist: 'all' });
  expect([getChangedStyles(element), performance.now() - start < 500]).toEqual(['opacity 0', true]);
  expect(media).toHaveBeenCalledWith('(prefers-reduced-motion: reduce)');
  media.mockRestore();
});
