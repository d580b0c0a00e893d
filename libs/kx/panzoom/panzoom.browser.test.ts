/*
 * Exercises the canvas first by direct calls, then by mouse, wheel and touch events dispatched to
 * the DOM. Each test starts at pan 0, 0 and zoom 1, and the listeners record what the canvas
 * reports to its owner and to its own subscribers. Animations, gliding and springing back run on
 * fake timers, so tests move the clock to reach a state. The cleanup fails if a timer is left
 * after the canvas and the item manager are destroyed.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type PanEvent, PanZoomCanvas, type ZoomEvent } from '../ids/kxplx-panzoomcanvas.ts';
import { Agent, Animator, EventManager, Rect, Rectangle } from '../ids/kxplx-toolkit.ts';
import { useDrawing } from '../testing/drawing.testing.ts';

const drawing = useDrawing(400, 400);
let canvas: PanZoomCanvas;
let itemManager: EventManager;
/** Types of the events that the canvas sends to the component that owns it. */
let componentEvents: string[];
let events: (PanEvent | ZoomEvent)[];

const getSubtypes = () => events.map(({ subtype }) => subtype);
/**
 * Rounds to four decimals, so that floating-point residue doesn't break the exact comparisons.
 */
const getPanAndZoom = () =>
  [canvas.getPanX(), canvas.getPanY(), canvas.getZoom()].map((value) => Math.round(value * 1e4) / 1e4);

/** Shows content of 600 by 300 pixels on a canvas of 400 by 400. */
function showCanvas(isByTouch = false): void {
  // Must come before the canvas is created, because its event manager attaches either touch
  // listeners or mouse and wheel listeners.
  Agent.setTouchDevice(isByTouch);
  itemManager = new EventManager(drawing.context);
  const dispatchEvent = ({ type }: { readonly type: string }) => void componentEvents.push(type);
  // A plain object takes the place of the owning component. It records event types and supplies
  // the manager that is asked whether an item holds a finger.
  canvas = new PanZoomCanvas(drawing.context, 400, 400, { dispatchEvent, getEventManager: () => itemManager });
  const record = (event: PanEvent | ZoomEvent) => void events.push(event);
  canvas.addEvtListener('plxPan', record);
  canvas.addEvtListener('plxZoom', record);
  const content = new Rect(drawing.context, 0, 0, 600, 300);
  content.setSolidFill('red');
  canvas.getContentPane().addChild(content);
  drawing.context.getStage().addChild(canvas);
}

beforeEach(() => {
  vi.useFakeTimers();
  // The recording functions look up these variables when an event fires, so new arrays must be in
  // place before the canvas exists.
  [componentEvents, events] = [[], []];
  showCanvas();
});

afterEach(() => {
  canvas.destroy();
  itemManager.destroy();
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

describe('PanZoomCanvas', () => {
  it("fits all content, even if the user can't pan or zoom", () => {
    canvas.setPanningEnabled(false);
    canvas.setZoomingEnabled(false);
    canvas.zoomToFit();
    // At zoom 0.6 the content measures 360 by 180, and centering it leaves (400 - 360) / 2 = 20
    // and (400 - 180) / 2 = 110.
    expect(getPanAndZoom()).toEqual([20, 110, 0.6]);
    expect([canvas.isPanningEnabled(), canvas.isZoomingEnabled()]).toEqual([false, false]);
    expect([getSubtypes()[0], events.at(-1)]).toEqual([
      'zoomToFitBegin',
      expect.objectContaining({ subtype: 'zoomToFitEnd', newZoom: 0.6, oldZoom: 1 }),
    ]);
    // A small region is centered but not enlarged beyond zoom 1. Its center at 105 moves to 200,
    // which gives a pan of 95.
    canvas.zoomToFit(undefined, new Rectangle(100, 100, 10, 10));
    expect(getPanAndZoom()).toEqual([95, 95, 1]);
  });

  it('pans along the allowed axes, up to the limits', () => {
    // Only the vertical part of the next pan takes effect, so the pan after it starts from 0, 20.
    canvas.setPanDir('y');
    canvas.panBy(10, 20);
    canvas.setPanDir('auto');
    canvas.setMinPanX(-50);
    canvas.panTo(-80, 5);
    expect(getPanAndZoom()).toEqual([-50, 5, 1]);
    expect(events.at(-1)).toMatchObject({ subtype: 'panned', oldX: 0, oldY: 20, newX: -50, newY: 5, zoom: 1 });
  });

  it('lets listeners set the pan limits for a new zoom before it zooms', () => {
    canvas.addEvtListener<ZoomEvent>('plxZoom', ({ subtype, newZoom }) => {
      if (subtype === 'adjustPanConstraints') canvas.setMaxPanX(newZoom === 0.5 ? 30 : 0);
    });
    // Holding x = 100 at half the zoom would need a pan of 100 - 100 * 0.5 = 50. The limit that
    // the listener has just set reduces it to 30.
    canvas.zoomTo(0.5, 100, 0);
    expect(getPanAndZoom()).toEqual([30, 0, 0.5]);
    expect(getSubtypes()).toEqual(['adjustPanConstraints', 'zooming', 'zoomed']);
    canvas.zoomTo(-1);
    expect(canvas.getZoom()).toBe(0.1);
    // Even without an explicit minimum, the zoom can't fall below 0.1.
    canvas.setMinZoom(undefined);
    canvas.zoomTo(0);
    expect(canvas.getZoom()).toBe(0.1);
  });

  it('plays several steps in one animation', () => {
    const animator = new Animator(drawing.context, 0.5);
    canvas.zoomBy(0.5, 0, 0, animator);
    canvas.zoomBy(0.5, 0, 0, animator);
    canvas.panBy(40, 0, animator);
    // With the animator, the getters return the values that the queued steps lead to, here 0.5 *
    // 0.5 = 0.25. Without it, they still return what is shown.
    expect([canvas.getZoom(animator), canvas.getPanX(animator), getPanAndZoom()]).toEqual([0.25, 40, [0, 0, 1]]);
    animator.play();
    // The animation takes 500 ms, so it is still running here. The events that report completed
    // steps come at its end, in the order of the steps.
    vi.advanceTimersByTime(200);
    expect(getSubtypes()).not.toContain('panned');
    vi.advanceTimersByTime(500);
    expect([getPanAndZoom(), getSubtypes().slice(-3)]).toEqual([
      [40, 0, 0.25],
      ['zoomed', 'zoomed', 'panned'],
    ]);
  });

  it('has elastic limits during a gesture, then springs back', () => {
    // Switching the elastic limits on and off with everything within its limits starts no
    // animation, so the owner only hears "ready".
    canvas.SetElasticConstraints(true);
    canvas.SetElasticConstraints(false);
    expect([componentEvents, getSubtypes()]).toEqual([['ready'], []]);
    canvas.setMaxPanX(0);
    canvas.SetElasticConstraints(true);
    canvas.panTo(100, 0, undefined, true);
    canvas.zoomTo(3, 0, 0);
    // Both values may exceed their limits, 0 for the pan and 1 for the zoom, until the gesture
    // ends.
    expect(canvas.getPanX()).toBeGreaterThan(0);
    expect(canvas.getZoom()).toBeGreaterThan(1);
    canvas.SetElasticConstraints(false);
    expect(componentEvents.slice(1)).toEqual(['notready']);
    vi.advanceTimersByTime(600);
    expect([canvas.getPanX(), canvas.getZoom(), componentEvents.slice(2)]).toEqual([0, expect.closeTo(1), ['ready']]);
  });
});

describe('PanZoomCanvas with a mouse', () => {
  const mouse = (type: string, x: number, y: number, init: MouseEventInit = {}) => {
    // Only the press is aimed at the canvas. Later events go to the body, as they do when the
    // pointer has left the canvas, and must still reach the drag.
    const target = type === 'mousedown' ? canvas.getBackgroundPane().getElem() : document.body;
    const isDefaultAllowed = target.dispatchEvent(
      new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, clientY: y, ...init }),
    );
    // Lets time pass between events, so that a series of moves has a speed.
    vi.advanceTimersByTime(10);
    return isDefaultAllowed;
  };

  it('pans by dragging, and fires "panned" once at the end', () => {
    mouse('mousedown', 100, 100);
    // Three pixels in each direction still count as a click, so nothing pans and no event fires.
    mouse('mousemove', 103, 97);
    expect([getPanAndZoom(), getSubtypes()]).toEqual([[0, 0, 1], []]);
    mouse('mousemove', 90, 110);
    // The drag continues outside the canvas.
    mouse('mousemove', 500, 120);
    // The pan is measured from the press: 500 - 100 = 400 and 120 - 100 = 20. The pixels within
    // the click tolerance aren't lost.
    expect([getPanAndZoom(), canvas.getCursor(), componentEvents]).toEqual([[400, 20, 1], 'grab', ['notready']]);
    // The pointer rests while the button is still pressed.
    vi.advanceTimersByTime(100);
    expect(componentEvents).toEqual(['notready', 'ready']);
    mouse('mouseup', 500, 120);
    // After the rest, the release has no speed, so the content must not glide on.
    vi.advanceTimersByTime(1000);
    expect(getPanAndZoom()).toEqual([400, 20, 1]);
    expect(getSubtypes()).toEqual(['dragPanBegin', 'panning', 'panning', 'dragPanEnd', 'panned']);
    expect(componentEvents.at(-1)).toBe('ready');
    vi.advanceTimersByTime(100);
  });

  it('lets content that is released in motion glide until it reaches a limit', () => {
    const fling = () => {
      mouse('mousedown', 100, 100);
      for (const x of [110, 120, 130]) mouse('mousemove', x, 100);
      mouse('mouseup', 130, 100);
    };
    fling();
    vi.advanceTimersByTime(100);
    // The drag itself covers only 30 pixels. Anything beyond that comes from gliding, during which
    // the owner is still "notready".
    expect([componentEvents, canvas.getPanX() > 60]).toEqual([['notready'], true]);
    // A secondary press stops the gliding but doesn't start a drag, so no release has to follow.
    mouse('mousedown', 100, 100, { button: 2 });
    const stoppedAt = canvas.getPanX();
    vi.advanceTimersByTime(1000);
    expect([canvas.getPanX(), componentEvents.at(-1)]).toEqual([stoppedAt, 'ready']);
    canvas.panTo(0, 0);
    canvas.setMaxPanX(40);
    // Prevents vertical panning, as when the full height is visible.
    canvas.setMinPanY(0);
    canvas.setMaxPanY(0);
    // The drag covers 30 of the 40 pixels up to the limit, and gliding covers the rest.
    fling();
    vi.advanceTimersByTime(1000);
    expect([canvas.getPanX(), canvas.IsElasticConstraints(), componentEvents.at(-1)]).toEqual([40, false, 'ready']);
  });

  it('zooms around the pressed point when dragging with Ctrl', () => {
    // The default maximum is 1, which would hide any zooming in.
    canvas.setMaxZoom(4);
    mouse('mousedown', 100, 100);
    mouse('mousemove', 100, 90, { ctrlKey: true });
    expect(canvas.getZoom()).toBeCloseTo(1.01 ** 10);
    // The zoom is computed from its value at the press, not from the previous move. Ten pixels
    // below the press therefore give 0.99 ** 10, whatever came before.
    mouse('mousemove', 100, 110, { ctrlKey: true });
    expect(canvas.getZoom()).toBeCloseTo(0.99 ** 10);
    // The content point that was pressed at x = 100 must still be displayed there.
    expect(canvas.getPanX() + 100 * canvas.getZoom()).toBeCloseTo(100);
    mouse('mouseup', 100, 110);
    vi.advanceTimersByTime(100);
    expect(getSubtypes()).toContain('dragZoomBegin');
  });

  it('zooms one step per notch of the wheel, and less for the small steps of a touchpad', () => {
    canvas.setMaxZoom(4);
    /** Browsers report a notch away from the user as 120. */
    const turnWheel = (wheelDeltaY: number, timeStamp = 0) => {
      const event = new WheelEvent('wheel', { clientX: 200, clientY: 0, bubbles: true, cancelable: true });
      // The event constructor accepts neither `wheelDeltaY` nor `timeStamp`, so both are defined
      // on the object itself.
      Object.defineProperty(event, 'wheelDeltaY', { value: wheelDeltaY });
      Object.defineProperty(event, 'timeStamp', { value: timeStamp });
      return canvas.getElem().dispatchEvent(event);
    };
    expect(turnWheel(120)).toBe(false);
    // Zooming around the pointer at x = 200 gives a pan of 200 - 200 * 1.05 = -10. At y = 0
    // nothing shifts.
    expect(getPanAndZoom()).toEqual([-10, 0, 1.05]);
    // A large turn in a single event is cut to one notch.
    turnWheel(1200);
    expect(canvas.getZoom()).toBeCloseTo(1.05 ** 2);
    // Counts as a tenth of a notch: 1 - 0.05 * 0.1 = 0.995.
    turnWheel(-10);
    expect(canvas.getZoom()).toBeCloseTo(1.05 ** 2 * 0.995);
    // At a limit, the page scrolls after a pause of the wheel.
    canvas.setMaxZoom(1.1);
    // The first turn reaches the limit, and the second still belongs to it because no time has
    // passed. The third comes after a pause and can't zoom, so the page gets it. The last one
    // zooms out, which is possible again.
    expect([turnWheel(120), turnWheel(120), turnWheel(120, 1000), turnWheel(-120, 2000)]).toEqual([
      false,
      false,
      true,
      false,
    ]);
    canvas.setZoomingEnabled(false);
    expect(turnWheel(120)).toBe(true);
  });
});

describe('PanZoomCanvas with touch', () => {
  // The fingers that are down, by identifier. A touch event has to list them all, not just the one
  // that changed.
  const activeTouches = new Map<number, Touch>();

  beforeEach(() => {
    // The outer setup has already shown a canvas for the mouse, which is replaced by one for
    // touch.
    canvas.destroy();
    canvas.removeFromParent();
    activeTouches.clear();
    showCanvas(true);
    canvas.setMaxZoom(4);
  });

  /** Returns whether the page may scroll, because the canvas hasn't handled the touch. */
  const dispatchTouch = (type: 'start' | 'move' | 'end', x: number, y = 100, identifier = 1): boolean => {
    const target = canvas.getBackgroundPane().getElem();
    const touch = new Touch({ identifier, target, clientX: x, clientY: y, pageX: x, pageY: y });
    // A lifted finger appears among the changed touches but no longer among the current ones. An
    // empty list of current touches ends the gesture.
    if (type === 'end') activeTouches.delete(identifier);
    else activeTouches.set(identifier, touch);
    const init = { changedTouches: [touch], touches: [...activeTouches.values()], bubbles: true, cancelable: true };
    const isScrollAllowed = target.dispatchEvent(new TouchEvent(`touch${type}`, init));
    vi.advanceTimersByTime(10);
    return isScrollAllowed;
  };

  it('zooms with two fingers, then pans with the remaining finger', () => {
    dispatchTouch('start', 100);
    dispatchTouch('start', 200, 100, 2);
    // A third finger changes nothing.
    dispatchTouch('start', 300, 100, 3);
    // The distance between the first two fingers grows from 100 to 200, which doubles the zoom.
    // Their midpoint moves from 150 to 200, so the pan becomes 200 - 150 * 2 = -100.
    expect(dispatchTouch('move', 300, 100, 2)).toBe(false);
    expect(canvas.getZoom()).toBeCloseTo(2);
    // The point between the fingers stays between them.
    expect(canvas.getPanX() + 150 * canvas.getZoom()).toBeCloseTo(200);
    dispatchTouch('end', 300, 100, 3);
    dispatchTouch('end', 100);
    // The remaining finger moves from 300 to 320, which changes the pan from -100 to -80. The zoom
    // only counts as ended when the last finger is lifted.
    dispatchTouch('move', 320, 100, 2);
    expect(getPanAndZoom()).toEqual([-80, -100, 2]);
    expect(getSubtypes()).not.toContain('zoomEnd');
    // Lets the finger rest, so that the content doesn't glide after the release.
    vi.advanceTimersByTime(100);
    dispatchTouch('end', 320, 100, 2);
    expect(events.find(({ subtype }) => subtype === 'zoomEnd')).toMatchObject({ newZoom: 2, oldZoom: 1 });
    expect([canvas.IsElasticConstraints(), componentEvents.at(-1)]).toEqual([false, 'ready']);
  });

  it('lets the page scroll when panning is disabled, but still zooms', () => {
    canvas.setPanningEnabled(false);
    dispatchTouch('start', 100);
    expect(dispatchTouch('move', 150)).toBe(true);
    // One finger has no use here without panning, but a second one makes a pinch, which the canvas
    // handles.
    dispatchTouch('start', 200, 100, 2);
    expect(dispatchTouch('move', 250, 100, 2)).toBe(false);
    dispatchTouch('end', 250, 100, 2);
    dispatchTouch('end', 150);
    vi.advanceTimersByTime(1000);
    expect([canvas.getZoom() > 1, canvas.IsElasticConstraints()]).toEqual([true, false]);
  });

  it("lets the page scroll if the first move of a finger can't pan the content", () => {
    canvas.setMinPanY(0);
    canvas.setMaxPanY(0);
    const drag = (...points: readonly (readonly [x: number, y: number])[]) => {
      dispatchTouch('start', 100);
      const isScrollAllowed = points.map(([x, y]) => dispatchTouch('move', x, y));
      vi.advanceTimersByTime(100);
      dispatchTouch('end', ...(points.at(-1) ?? [100, 100]));
      return isScrollAllowed;
    };
    // The first move is mostly vertical, where both limits are 0. The page then keeps the finger,
    // even when it turns sideways later.
    expect(drag([102, 130], [150, 130])).toEqual([true, true]);
    expect(getPanAndZoom()).toEqual([0, 0, 1]);
    // Here the first move is mostly horizontal, so the canvas keeps the finger. The later vertical
    // part has no effect, and only the 50 pixels in x remain.
    expect(drag([150, 102], [150, 200])).toEqual([false, false]);
    vi.advanceTimersByTime(1000);
    expect(getPanAndZoom()).toEqual([50, 0, 1]);
  });

  it('lets a finger point at items after a long press, and pans otherwise', () => {
    itemManager.addListeners(drawing.context.getStage());
    const onHover = vi.fn();
    // Registers the canvas itself as an item, so a touch on its background counts as a touch on an
    // item.
    itemManager.associate(canvas, { showHoverEffect: onHover });
    dispatchTouch('start', 100);
    // Resting this long makes a long press. The finger then belongs to the item, and its move must
    // not pan.
    vi.advanceTimersByTime(300);
    dispatchTouch('move', 150);
    expect(getPanAndZoom()).toEqual([0, 0, 1]);
    dispatchTouch('end', 150);
    dispatchTouch('start', 100);
    // Without the rest, the same move passes the click tolerance and pans by 150 - 100 = 50.
    dispatchTouch('move', 150);
    expect(getPanAndZoom()).toEqual([50, 0, 1]);
    dispatchTouch('end', 150);
    vi.advanceTimersByTime(1000);
    itemManager.removeListeners(drawing.context.getStage());
  });
});
