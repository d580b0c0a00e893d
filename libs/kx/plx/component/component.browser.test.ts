/*
 * Exercises the life cycle of `BaseComponent` through a minimal subclass that draws one bar. Each
 * render adds a new picture beside the old one and leaves the rest to `FinishRender`, which plays
 * the animation, removes the old picture and sends the "ready" event. The tests count these events
 * with a shared mock and move the animation forward with fake frames. The later ones cover screen
 * reader labels, selection, the text for empty data, shared definitions and destruction.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  BaseComponent,
  BaseComponentDefaults,
  type BaseOptions,
  BlackBoxAnimationHandler,
  type ComponentEvent,
  Container,
  type Context,
  EventManager,
  Rect,
  Rectangle,
} from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

interface BarOptions extends BaseOptions {
  value?: number;
}

/** Draws one bar, as high as its value. */
class Bar extends BaseComponent<BarOptions> {
  /**
   * Renders with new options are animated for 500 ms unless a test overrides this. A duration of 0
   * makes `calcOptions` set both animation types to "none".
   */
  protected override readonly Defaults = new BaseComponentDefaults<BarOptions>({
    mirel: {
      value: 1,
      animationDuration: 500,
      animationOnDisplay: 'alphaFade',
      animationOnDataChange: 'alphaFade',
      translations: { componentName: 'Bar', labelAndValue: '{0}: {1}', labelDataVisualization: 'Data' },
    },
  });
  protected override EventManager: EventManager | undefined;
  #picture: Container | undefined;

  constructor(context: Context, callback?: (event: ComponentEvent) => void) {
    super(context, callback);
    this.EventManager = new EventManager(context, callback, this);
    // `destroy` in the base class removes these listeners, which the last test verifies by
    // counting.
    this.EventManager.addListeners(this);
  }

  override render(options?: BarOptions, width = this.Width, height = this.Height): void {
    this.SetOptions(options);
    [this.Width, this.Height] = [width, height];
    // The `clean` callback below captures this picture, so each render removes exactly the one it
    // replaced, even after `#picture` has moved on.
    const old = this.#picture;
    const next = new Container(this.getCtx());
    next.addChild(new Rect(this.getCtx(), 0, 0, width, this.Options.value ?? 0));
    this.addChild(next);
    this.#picture = next;
    const { animationOnDisplay, animationOnDataChange } = this.Options;
    const bounds = new Rectangle(0, 0, width, height);
    const type = old ? animationOnDataChange : animationOnDisplay;
    // A render without options only changes the size, so it gets no animation and finishes
    // synchronously.
    const animation = options && BlackBoxAnimationHandler.getInAnimation(this.getCtx(), type, next, bounds);
    this.FinishRender(animation, () => {
      old?.removeFromParent();
      old?.destroy();
    });
  }
}

const drawing = useDrawing();
const onEvent = vi.fn<(event: ComponentEvent) => void>();

beforeEach(() => {
  // Only frames and the clock are faked, so `advanceTimersByTime` controls the animation while
  // `setTimeout` stays real.
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'Date'] });
  onEvent.mockClear();
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The default parent is evaluated at each call, so it is the stage of the current test's drawing.
 */
function addBar(parent: Container = drawing.context.getStage()): Bar {
  const bar = new Bar(drawing.context, onEvent);
  parent.addChild(bar);
  return bar;
}

const readyEvents = () => onEvent.mock.calls.filter(([event]) => event.type === 'ready').length;

describe('a render', () => {
  it('is ready immediately without an animation', () => {
    const bar = addBar();
    bar.render({ animationDuration: 0, value: 7 }, 20, 100);
    expect(readyEvents()).toBe(1);
    // Without options the value 7 is kept, and the first picture is removed at once, which leaves
    // one child.
    bar.render(undefined, 30, 100);
    expect([readyEvents(), bar.getNumChildren(), bar.Width, bar.getOptions().value]).toEqual([2, 1, 30, 7]);
  });

  it.each([{ frames: 0 }, { frames: 5 }])(
    'reports only once that it is ready if a newer render starts after $frames frames',
    ({ frames }) => {
      const bar = addBar();
      bar.render({ value: 1 }, 20, 100);
      vi.advanceTimersByTime(16 * frames);
      // Stopping the first animation runs its `clean`, which has nothing to remove yet, and
      // suppresses its "ready" event. Both pictures therefore remain until the second animation
      // ends, within the next 600 ms.
      bar.render({ value: 2 });
      expect([readyEvents(), bar.getNumChildren()]).toEqual([0, 2]);
      vi.advanceTimersByTime(600);
      expect([readyEvents(), bar.getNumChildren()]).toEqual([1, 1]);
    },
  );

  it('ends its animation when an item is touched, and receives the touch even if the item is removed', () => {
    const bar = addBar();
    const onTouch = vi.fn();
    bar.addEvtListener('touchstart', onTouch);
    // Shows the first picture without an animation, so that only the second render is still
    // playing when its predecessor is touched.
    bar.render({ animationOnDisplay: 'none' }, 20, 100);
    const touched = bar.getChildAt(0)?.getElem();
    bar.render({ value: 2 });
    touched?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'touch' }));
    // The document's capturing listener ends the animation first, which removes the touched
    // element. The bar still gets the event, because the browser fixes the event's path at
    // dispatch. Had `pointerdown` ended the animation, the element would already be detached here.
    touched?.dispatchEvent(new TouchEvent('touchstart', { bubbles: true }));
    expect([touched?.isConnected, onTouch.mock.calls.length]).toEqual([false, 1]);
  });

  it('skips the animation if the user prefers reduced motion', () => {
    vi.spyOn(window, 'matchMedia').mockReturnValue({ ...matchMedia('all'), matches: true });
    const bar = addBar();
    bar.render({ value: 1 }, 20, 100);
    // An alpha of 1 shows that the skipped fade was moved to its end, and didn't leave the picture
    // transparent.
    expect([readyEvents(), bar.getChildAt(0)?.getAlpha()]).toEqual([1, 1]);
  });
});

it('describes the widget to screen readers, but not each of its parts', () => {
  const bar = addBar();
  // The parent of this part is the bar and not the stage, so its render leaves the host's
  // attributes alone.
  addBar(bar).render({ translations: { componentName: 'Part' } });
  expect(drawing.host.getAttribute('role')).toBeNull();
  // The attributes are set before the animation starts, so no frames have to pass. The label is
  // the default pattern "{0}: {1}" filled with "Data" and the name without its markup.
  bar.render({ translations: { componentName: '<b>Sales</b>' } });
  expect([drawing.host.getAttribute('role'), drawing.host.getAttribute('aria-label')]).toEqual([
    'application',
    'Data: Sales',
  ]);
});

it('creates the selection handler for its selection mode', () => {
  const bar = addBar();
  const types = (['single', 'multiple', 'none'] as const).map((mode) => {
    bar.setSelectionMode(mode);
    return bar.getSelectionHandler()?.getType();
  });
  expect(types).toEqual(['s', 'm', undefined]);
});

it('centers and wraps the text for empty data, and omits it if there is no room', () => {
  const bar = addBar();
  const [wide, narrow, none] = [200, 60, 3].map((width) => {
    const box = new Rectangle(10, 20, width, 100);
    return Bar.renderEmptyText(bar, 'This report found nothing.', box, bar.getEventManager());
  });
  expect([wide, narrow, none].map((text) => text?.getParent() === bar)).toEqual([true, true, false]);
  expect([wide?.getLineCount(), (narrow?.getLineCount() ?? 0) > 1]).toEqual([1, true]);
  for (const text of [wide, narrow]) {
    const { y, height } = text?.getElem().getBoundingClientRect() ?? new DOMRect();
    // The box starts at 20 and is 100 high, so its center is 20 + 50 = 70 below the top of the
    // host.
    expect(Math.abs(y + height / 2 - drawing.host.getBoundingClientRect().y - 70)).toBeLessThan(3);
    expect(text?.getElem().querySelector('[aria-hidden]')).toBeNull();
  }
});

it('shares definitions with the page until the last drawing is destroyed', () => {
  const other = document.createElement('div');
  // `destroy` looks for this class to find the drawings of the page, so the element counts as a
  // second drawing.
  other.className = 'kx-plxbase';
  drawing.host.after(other);
  const [bar, part] = [addBar(), addBar()];
  // Moves the part from the stage into the bar. Destroying it later must keep the definitions
  // although no other drawing is left, because it isn't the root of its widget.
  bar.addChild(part);
  const filter = bar.appendSharedDefs(document.createElementNS('http://www.w3.org/2000/svg', 'filter'));
  addBar().destroy();
  expect(filter.isConnected).toBe(true);
  other.remove();
  part.destroy();
  expect(filter.isConnected).toBe(true);
  bar.destroy();
  expect(document.getElementById('_plxSharedDefs')).toBeNull();
});

it('cleans up completely when it is destroyed during an animation', () => {
  // The spies must exist before the bar, whose constructor already adds listeners. They see calls
  // on SVG elements, but not those on the document.
  const listeners = vi.spyOn(SVGElement.prototype, 'addEventListener');
  const removed = vi.spyOn(SVGElement.prototype, 'removeEventListener');
  const bar = addBar();
  bar.render({ value: 3 }, 20, 100);
  vi.advanceTimersByTime(50);
  bar.destroy();
  vi.advanceTimersByTime(50);
  // Since only frames are faked, a count of 0 means that no animation frame is still pending.
  expect(vi.getTimerCount()).toBe(0);
  expect(removed.mock.calls.length).toBe(listeners.mock.calls.length);
  expect(readyEvents()).toBe(0);
});
