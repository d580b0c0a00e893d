/*
 * Plays animations on SVG boxes in a test drawing and checks their values at chosen times. Frames,
 * intervals and the date come from one fake clock, so time passes only when a test advances it.
 * The tests go from a single animator to groups, effects and data changes, which build on it, and
 * end with the timer. After each test, the drawing is destroyed and must leave no frame or
 * interval pending.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  Animator,
  AnimFadeIn,
  AnimFadeOut,
  AnimMoveBy,
  AnimPopIn,
  AnimScaleFadeIn,
  BlackBoxAnimationHandler,
  Container,
  CustomAnimation,
  DataAnimationHandler,
  Displayable,
  Easing,
  ParallelPlayable,
  type Playable,
  Point,
  Rectangle,
  SequentialPlayable,
  Timer,
} from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing();

beforeEach(() => {
  // Date must be faked together with the frames: the animator reads Date.now() when it begins, and
  // the scheduler compares each frame with that time.
  vi.useFakeTimers({
    toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'Date', 'setInterval', 'clearInterval'],
  });
});

afterEach(() => {
  drawing.context.destroy();
  // Counts what is still pending after destroy(). This must happen while the fake timers are
  // installed.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The box is 20 wide and 10 high, so its center is at (x + 10, 5). The effect tests rely on these
 * numbers.
 */
function addBox(x = 0): Displayable {
  const box = new Displayable(drawing.context, 'rect');
  box.SetSvgProperty('width', 20).SetSvgProperty('height', 10);
  box.setTranslate(x, 0);
  drawing.context.getStage().addChild(box);
  return box;
}

/** Starts immediately instead of in the next frame, so that tests can count the time from the call. */
function play(playable: Playable): () => void {
  const onEnd = vi.fn();
  playable.setOnEnd(onEnd);
  playable.play(true);
  return onEnd;
}

const advanceSeconds = (count: number) => vi.advanceTimersByTime(count * 1000);
/** Allows for the 16 ms between frames, which make values a little early or late. */
const expectNear = (value: number, expected: number) => expect(Math.abs(value - expected)).toBeLessThan(0.07);

function createFadeOut(duration?: number, delay?: number) {
  const box = addBox();
  // With linear easing, alpha is 1 minus the progress, so expected values can be read off the
  // time. Without a duration, the fade takes DEFAULT_DURATION, 0.5 seconds.
  const animator = new Animator(drawing.context, duration, delay, Easing.linear);
  animator.addProp(Animator.TYPE_NUMBER, box, box.getAlpha, box.setAlpha, 0);
  const onEnd = vi.fn();
  animator.setOnEnd(onEnd);
  return { box, animator, onEnd };
}

describe('Animator', () => {
  it('moves a property to its destination after the delay, then stops requesting frames', () => {
    const { box, animator, onEnd } = createFadeOut(1, 1);
    animator.play();
    expect(animator.getDestVal(box, box.getAlpha)).toBe(0);
    // The scale isn't animated here, so the third argument makes the animator call the getter,
    // which returns the current scale.
    expect(animator.getDestVal(box, box.getScaleX, true)).toBe(1);
    advanceSeconds(0.5);
    // Still within the delay: the progress is negative, so processTime() returns before it calls
    // the setter.
    expect(box.getAlpha()).toBe(1);
    advanceSeconds(1);
    // 1.5 seconds after the call, the progress is (1.5 - 1) / 1 = 0.5.
    expectNear(box.getAlpha(), 0.5);
    advanceSeconds(0.6);
    expect(box.getAlpha()).toBe(0);
    expect(onEnd).toHaveBeenCalledOnce();
    expect(vi.getTimerCount()).toBe(0);
  });

  // 0.25 seconds are half of the default duration. With 0 seconds, the animator is stopped while
  // it still waits for its first frame; jumping to the end must then read the start values first.
  it.each([
    { jumpToEnd: false, played: 0.25, alpha: 0.5 },
    { jumpToEnd: true, played: 0.25, alpha: 0 },
    { jumpToEnd: false, played: 0, alpha: 1 },
    { jumpToEnd: true, played: 0, alpha: 0 },
  ])('reports its end once when it is stopped: %o', ({ jumpToEnd, played, alpha }) => {
    const { box, animator, onEnd } = createFadeOut();
    animator.play();
    advanceSeconds(played);
    animator.stop(jumpToEnd);
    expectNear(box.getAlpha(), alpha);
    // An ended animator ignores further calls, so even a jump to the end changes neither the value
    // nor the number of callbacks.
    animator.stop(true);
    expectNear(box.getAlpha(), alpha);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it('pauses while the system clock is set back', () => {
    const { box, animator } = createFadeOut(1);
    animator.play(true);
    // The start time was read before this change, so the elapsed time is about -60 seconds.
    // Negative progress counts as waiting, and alpha keeps its start value.
    vi.setSystemTime(Date.now() - 60_000);
    advanceSeconds(1);
    expect(box.getAlpha()).toBe(1);
    animator.stop();
  });

  it.each([
    ['the drawing is offscreen', () => vi.spyOn(drawing.context, 'isOffscreen').mockReturnValue(true)],
    [
      'the user prefers reduced motion',
      () => vi.spyOn(window, 'matchMedia').mockReturnValue({ ...matchMedia('all'), matches: true }),
    ],
  ])('jumps to the end when %s', (_name, prepare) => {
    // Must come before play(), because the animator checks for skipping when it begins. It then
    // ends within the call, without a frame.
    prepare();
    const { box, animator, onEnd } = createFadeOut(1);
    animator.play(true);
    expect(box.getAlpha()).toBe(0);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it('ends when a setter throws, and lets other animations continue', () => {
    const { box, animator, onEnd } = createFadeOut(1);
    const failing = new Animator(drawing.context, 1);
    const onFailingEnd = vi.fn();
    failing.setOnEnd(onFailingEnd);
    failing.addProp(
      Animator.TYPE_NUMBER,
      box,
      box.getScaleX,
      () => {
        throw new Error('no such property');
      },
      2,
    );
    failing.play(true);
    animator.play(true);
    // The animator ends itself and rethrows, so the error passes through the frame loop and
    // reaches the code that advances the clock.
    expect(() => advanceSeconds(0.1)).toThrow('no such property');
    expect(onFailingEnd).toHaveBeenCalledOnce();
    // The scheduler requests its next frame even after an error, so the remaining fade still gets
    // its full second.
    advanceSeconds(1.1);
    expect(onEnd).toHaveBeenCalledOnce();
  });
});

describe('animation groups', () => {
  // Has no objects to change and only takes up time in a group.
  const pause = (duration: number) => new CustomAnimation(drawing.context, undefined, duration);

  it('play their animations at the same time or one after another', () => {
    const [first, second] = [addBox(), addBox()];
    const sequence = new SequentialPlayable(
      drawing.context,
      [new AnimFadeOut(drawing.context, first, 1), undefined],
      pause(1),
    );
    const parallel = new ParallelPlayable(drawing.context, sequence, new AnimFadeOut(drawing.context, second, 0.5));
    // The sequence adds its parts, 1 + 1, and skips the undefined entry. The parallel group takes
    // as long as its longest part, the larger of 2 and 0.5.
    expect([sequence.getDuration(), parallel.getDuration()]).toEqual([2, 2]);
    const onEnd = play(parallel);
    advanceSeconds(0.6);
    expect([first.getAlpha() > 0, second.getAlpha()]).toEqual([true, 0]);
    advanceSeconds(1.3);
    // 0.6 + 1.3 = 1.9 seconds have passed, just short of the 2 seconds of the sequence.
    expect(onEnd).not.toHaveBeenCalled();
    advanceSeconds(0.2);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it('end in the next frame when they are empty', () => {
    const onEnd = play(new ParallelPlayable(drawing.context));
    expect(onEnd).not.toHaveBeenCalled();
    // 20 ms are enough for one frame of 16 ms.
    advanceSeconds(0.02);
    expect(onEnd).toHaveBeenCalledOnce();
  });

  it.each([
    { name: 'before the first frame', isImmediate: false },
    { name: 'while playing', isImmediate: true },
  ])('jump to the end of all their animations when they are stopped $name', ({ isImmediate }) => {
    const [first, second] = [addBox(), addBox()];
    const fades = [new AnimFadeIn(drawing.context, first), new AnimFadeIn(drawing.context, second)];
    const sequence = new SequentialPlayable(drawing.context, fades);
    const [onEnd, onLastEnd] = [vi.fn(), vi.fn()];
    sequence.setOnEnd(onEnd);
    fades[1]?.setOnEnd(onLastEnd);
    sequence.play(isImmediate);
    // True in both cases, so the start state of the first fade doesn't wait for a frame.
    expect(first.getAlpha()).toBe(0);
    sequence.stop(true);
    // The second fade hasn't had its turn yet, but must still reach its end and report it once.
    expect([first.getAlpha(), second.getAlpha()]).toEqual([1, 1]);
    expect([onEnd.mock.calls.length, onLastEnd.mock.calls.length]).toEqual([1, 1]);
  });
});

describe('effects', () => {
  it('move each node by its own offset, or by the last one if the list of offsets is shorter', () => {
    const boxes = [addBox(0), addBox(10), addBox(20)];
    // The third box has no offset of its own and reuses (7, 1), so it moves from 20 to 27.
    play(new AnimMoveBy(drawing.context, boxes, [new Point(5, 0), new Point(7, 1)]));
    advanceSeconds(0.6);
    expect(boxes.map((box) => [box.getTranslateX(), box.getTranslateY()])).toEqual([
      [5, 0],
      [17, 1],
      [27, 1],
    ]);
  });

  it('grow nodes from a corner or their center, and restore their transforms even when stopped', () => {
    const [zoomed, popped] = [addBox(30), addBox(30)];
    const effects = [
      new AnimScaleFadeIn(drawing.context, zoomed, new Rectangle(0, 0, 100, 100), 'SE'),
      new AnimPopIn(drawing.context, popped, true),
    ];
    for (const effect of effects) effect.play(true);
    expect(zoomed.getMatrix().toSvg()).toBe('matrix(0.5,0,0,0.5,90,95)');
    // (10, 5) is the center of the box in its own coordinates. It must stay at 30 + 10 = 40
    // although the box has shrunk to a hundredth.
    const { x, y } = popped.localToStage(new Point(10, 5));
    expect([x, y]).toEqual([40, 5]);
    expectNear(popped.getScaleX(), 0.01);
    advanceSeconds(0.1);
    // Stops long before the end and without a jump. The original matrices must come back
    // nevertheless, not the values of the last frame.
    for (const effect of effects) effect.stop();
    for (const box of [zoomed, popped]) expect(box.getMatrix().toSvg()).toBe('matrix(1,0,0,1,30,0)');
  });

  it('can be created by name, to replace an old rendering with a new one', () => {
    const [old, next] = [addBox(), addBox()];
    const bounds = new Rectangle(0, 0, 200, 100);
    const slide = BlackBoxAnimationHandler.getCombinedAnimation(drawing.context, 'slideToLeft', old, next, bounds, 1);
    // The new box is placed one width of the bounds to the right as soon as the animation is
    // created, before it plays.
    expect(next.getTranslateX()).toBe(200);
    if (slide) play(slide);
    advanceSeconds(1.1);
    expect([old.getTranslateX(), next.getTranslateX()]).toEqual([-200, 0]);
    expect(BlackBoxAnimationHandler.getInAnimation(drawing.context, 'auto', next, bounds)).toBeUndefined();
  });
});

describe('data changes', () => {
  function createHandler() {
    const calls: string[] = [];
    const item = (name: string, id?: unknown) => ({
      getId: () => id,
      animateInsert: () => calls.push(`insert ${name}`),
      // Also records whether the old item itself was passed, which has a name property.
      animateUpdate: (_handler: DataAnimationHandler, old: object) => calls.push(`update ${name} ${'name' in old}`),
      animateDelete: () => calls.push(`delete ${name}`),
      name,
    });
    return { calls, item, handler: new DataAnimationHandler(drawing.context, new Container(drawing.context)) };
  }

  it('animate each item as deleted, updated or inserted, depending on its id', () => {
    const { calls, item, handler } = createHandler();
    const old = [item('a', { key: 1 }), undefined, item('zero', 0), item('nameless')];
    handler.constructAnimation(old, [item('new nameless'), item('new zero', 0), item('c', { key: 2 })]);
    // An id of 0 counts as an id, so the two zero items match. Items without an id never match
    // each other: the old one is deleted and the new one inserted. Deletions and updates follow
    // the old order, then insertions follow the new one.
    expect(calls).toEqual(['delete a', 'update new zero true', 'delete nameless', 'insert new nameless', 'insert c']);
  });

  // Each effect takes 1 second. When phases overlap, the next one starts after 0.6 seconds, 0.4
  // before the previous one ends.
  it.each([
    { isOverlapping: false, starts: [0, 1, 2] },
    { isOverlapping: true, starts: [0, 0.6, 1.2] },
  ])('start their phases at $starts seconds', ({ isOverlapping, starts }) => {
    const { handler } = createHandler();
    const startTimes: number[] = [];
    const start = Date.now();
    // Phase 1 stays empty and must take no time: phase 2 starts right after phase 0.
    for (const phase of [0, 2, 3]) {
      const effect = new CustomAnimation(drawing.context, undefined, 1);
      effect.getAnimator().setOnInit(() => startTimes.push((Date.now() - start) / 1000));
      handler.add(effect, phase);
    }
    const onEnd = play(handler.getAnimation(isOverlapping));
    advanceSeconds(3.2);
    // An effect that never started has no recorded time. NaN then makes the comparison fail.
    for (const [index, time] of starts.entries()) expectNear(startTimes[index] ?? Number.NaN, time);
    expect(onEnd).toHaveBeenCalledOnce();
  });
});

it('a timer calls back the given number of times', () => {
  const callback = vi.fn();
  const timer = new Timer(100, callback, 2);
  timer.start();
  advanceSeconds(0.15);
  // The first call came at 100 ms. The new interval would allow about 100 calls in the next
  // second, but the limit of 2 still includes the first one.
  timer.setInterval(10);
  advanceSeconds(1);
  expect(callback).toHaveBeenCalledTimes(2);
  expect(timer.isRunning()).toBe(false);
});
