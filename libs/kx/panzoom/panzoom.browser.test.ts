import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type PanEvent, PanZoomCanvas, type ZoomEvent } from '../ids/kxplx-panzoomcanvas.ts';
import { Agent, Animator, EventManager, Rect, Rectangle } from '../ids/kxplx-toolkit.ts';
import { useDrawing } from '../testing/drawing.testing.ts';

const drawing = useDrawing(400, 400);
let canvas: PanZoomCanvas;
let items: EventManager;
/** Types of the events that the component receives from its canvas. */
let signals: string[];
let events: (PanEvent | ZoomEvent)[];

const getSubtypes = () => events.map(({ subtype }) => subtype);
const place = () =>
  [canvas.getPanX(), canvas.getPanY(), canvas.getZoom()].map((value) => Math.round(value * 1e4) / 1e4);

/** Shows content of 600 by 300 pixels on a canvas of 400 by 400. */
function open(isByTouch = false): void {
  Agent.setTouchDevice(isByTouch);
  items = new EventManager(drawing.context);
  const dispatchEvent = ({ type }: { readonly type: string }) => void signals.push(type);
  canvas = new PanZoomCanvas(drawing.context, 400, 400, { dispatchEvent, getEventManager: () => items });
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
  [signals, events] = [[], []];
  open();
});

afterEach(() => {
  canvas.destroy();
  items.destroy();
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

describe('PanZoomCanvas', () => {
  it("fits all content, even if the user can't pan or zoom", () => {
    canvas.setPanningEnabled(false);
    canvas.setZoomingEnabled(false);
    canvas.zoomToFit();
    expect(place()).toEqual([20, 110, 0.6]);
    expect([canvas.isPanningEnabled(), canvas.isZoomingEnabled()]).toEqual([false, false]);
    expect([getSubtypes()[0], events.at(-1)]).toEqual([
      'zoomToFitBegin',
      expect.objectContaining({ subtype: 'zoomToFitEnd', newZoom: 0.6, oldZoom: 1 }),
    ]);
    canvas.zoomToFit(undefined, new Rectangle(100, 100, 10, 10));
    expect(place()).toEqual([95, 95, 1]);
  });

  it('pans along the allowed axes, up to the limits', () => {
    canvas.setPanDir('y');
    canvas.panBy(10, 20);
    canvas.setPanDir('auto');
    canvas.setMinPanX(-50);
    canvas.panTo(-80, 5);
    expect(place()).toEqual([-50, 5, 1]);
    expect(events.at(-1)).toMatchObject({ subtype: 'panned', oldX: 0, oldY: 20, newX: -50, newY: 5, zoom: 1 });
  });

  it('lets listeners set the pan limits for a new zoom before it zooms', () => {
    canvas.addEvtListener<ZoomEvent>('plxZoom', ({ subtype, newZoom }) => {
      if (subtype === 'adjustPanConstraints') canvas.setMaxPanX(newZoom === 0.5 ? 30 : 0);
    });
    canvas.zoomTo(0.5, 100, 0);
    expect(place()).toEqual([30, 0, 0.5]);
    expect(getSubtypes()).toEqual(['adjustPanConstraints', 'zooming', 'zoomed']);
    canvas.zoomTo(-1);
    expect(canvas.getZoom()).toBe(0.1);
    canvas.setMinZoom(undefined);
    canvas.zoomTo(0);
    expect(canvas.getZoom()).toBe(0.1);
  });

  it('plays several steps in one animation', () => {
    const animator = new Animator(drawing.context, 0.5);
    canvas.zoomBy(0.5, 0, 0, animator);
    canvas.zoomBy(0.5, 0, 0, animator);
    canvas.panBy(40, 0, animator);
    expect([canvas.getZoom(animator), canvas.getPanX(animator), place()]).toEqual([0.25, 40, [0, 0, 1]]);
    animator.play();
    vi.advanceTimersByTime(200);
    expect(getSubtypes()).not.toContain('panned');
    vi.advanceTimersByTime(500);
    expect([place(), getSubtypes().slice(-3)]).toEqual([
      [40, 0, 0.25],
      ['zoomed', 'zoomed', 'panned'],
    ]);
  });

  it('has elastic limits during a gesture, then springs back', () => {
    canvas.SetElasticConstraints(true);
    canvas.SetElasticConstraints(false);
    expect([signals, getSubtypes()]).toEqual([['ready'], []]);
    canvas.setMaxPanX(0);
    canvas.SetElasticConstraints(true);
    canvas.panTo(100, 0, undefined, true);
    canvas.zoomTo(3, 0, 0);
    expect(canvas.getPanX()).toBeGreaterThan(0);
    expect(canvas.getZoom()).toBeGreaterThan(1);
    canvas.SetElasticConstraints(false);
    expect(signals.slice(1)).toEqual(['notready']);
    vi.advanceTimersByTime(600);
    expect([canvas.getPanX(), canvas.getZoom(), signals.slice(2)]).toEqual([0, expect.closeTo(1), ['ready']]);
  });
});

describe('PanZoomCanvas with a mouse', () => {
  const mouse = (type: string, x: number, y: number, init: MouseEventInit = {}) => {
    const target = type === 'mousedown' ? canvas.getBackgroundPane().getElem() : document.body;
    const isOn = target.dispatchEvent(
      new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, clientY: y, ...init }),
    );
    vi.advanceTimersByTime(10);
    return isOn;
  };

  it('pans by dragging, and fires "panned" once at the end', () => {
    mouse('mousedown', 100, 100);
    mouse('mousemove', 103, 97);
    expect([place(), getSubtypes()]).toEqual([[0, 0, 1], []]);
    mouse('mousemove', 90, 110);
    // The drag continues outside the canvas.
    mouse('mousemove', 500, 120);
    expect([place(), canvas.getCursor(), signals]).toEqual([[400, 20, 1], 'grab', ['notready']]);
    // The pointer rests while the button is still pressed.
    vi.advanceTimersByTime(100);
    expect(signals).toEqual(['notready', 'ready']);
    mouse('mouseup', 500, 120);
    vi.advanceTimersByTime(1000);
    expect(place()).toEqual([400, 20, 1]);
    expect(getSubtypes()).toEqual(['dragPanBegin', 'panning', 'panning', 'dragPanEnd', 'panned']);
    expect(signals.at(-1)).toBe('ready');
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
    expect([signals, canvas.getPanX() > 60]).toEqual([['notready'], true]);
    mouse('mousedown', 100, 100, { button: 2 });
    const stopped = canvas.getPanX();
    vi.advanceTimersByTime(1000);
    expect([canvas.getPanX(), signals.at(-1)]).toEqual([stopped, 'ready']);
    canvas.panTo(0, 0);
    canvas.setMaxPanX(40);
    // Prevents vertical panning, as when the full height is visible.
    canvas.setMinPanY(0);
    canvas.setMaxPanY(0);
    fling();
    vi.advanceTimersByTime(1000);
    expect([canvas.getPanX(), canvas.IsElasticConstraints(), signals.at(-1)]).toEqual([40, false, 'ready']);
  });

  it('zooms around the pressed point when dragging with Ctrl', () => {
    canvas.setMaxZoom(4);
    mouse('mousedown', 100, 100);
    mouse('mousemove', 100, 90, { ctrlKey: true });
    expect(canvas.getZoom()).toBeCloseTo(1.01 ** 10);
    mouse('mousemove', 100, 110, { ctrlKey: true });
    expect(canvas.getZoom()).toBeCloseTo(0.99 ** 10);
    expect(canvas.getPanX() + 100 * canvas.getZoom()).toBeCloseTo(100);
    mouse('mouseup', 100, 110);
    vi.advanceTimersByTime(100);
    expect(getSubtypes()).toContain('dragZoomBegin');
  });

  it('zooms one step per notch of the wheel, and less for the small steps of a touchpad', () => {
    canvas.setMaxZoom(4);
    /** Browsers report a notch away from the user as 120. */
    const turn = (wheelDeltaY: number, timeStamp = 0) => {
      const event = new WheelEvent('wheel', { clientX: 200, clientY: 0, bubbles: true, cancelable: true });
      Object.defineProperty(event, 'wheelDeltaY', { value: wheelDeltaY });
      Object.defineProperty(event, 'timeStamp', { value: timeStamp });
      return canvas.getElem().dispatchEvent(event);
    };
    expect(turn(120)).toBe(false);
    expect(place()).toEqual([-10, 0, 1.05]);
    turn(1200);
    expect(canvas.getZoom()).toBeCloseTo(1.05 ** 2);
    turn(-10);
    expect(canvas.getZoom()).toBeCloseTo(1.05 ** 2 * 0.995);
    // At a limit, the page scrolls after a pause of the wheel.
    canvas.setMaxZoom(1.1);
    expect([turn(120), turn(120), turn(120, 1000), turn(-120, 2000)]).toEqual([false, false, true, false]);
    canvas.setZoomingEnabled(false);
    expect(turn(120)).toBe(true);
  });
});

describe('PanZoomCanvas with touch', () => {
  const down = new Map<number, Touch>();

  beforeEach(() => {
    canvas.destroy();
    canvas.removeFromParent();
    down.clear();
    open(true);
    canvas.setMaxZoom(4);
  });

  /** Returns whether the page may scroll. */
  const finger = (type: 'start' | 'move' | 'end', x: number, y = 100, identifier = 1): boolean => {
    const target = canvas.getBackgroundPane().getElem();
    const touch = new Touch({ identifier, target, clientX: x, clientY: y, pageX: x, pageY: y });
    if (type === 'end') down.delete(identifier);
    else down.set(identifier, touch);
    const init = { changedTouches: [touch], touches: [...down.values()], bubbles: true, cancelable: true };
    const isOn = target.dispatchEvent(new TouchEvent(`touch${type}`, init));
    vi.advanceTimersByTime(10);
    return isOn;
  };

  it('zooms with two fingers, then pans with the one that remains', () => {
    finger('start', 100);
    finger('start', 200, 100, 2);
    // A third finger changes nothing.
    finger('start', 300, 100, 3);
    expect(finger('move', 300, 100, 2)).toBe(false);
    expect(canvas.getZoom()).toBeCloseTo(2);
    // The point between the fingers stays between them.
    expect(canvas.getPanX() + 150 * canvas.getZoom()).toBeCloseTo(200);
    finger('end', 300, 100, 3);
    finger('end', 100);
    finger('move', 320, 100, 2);
    expect(place()).toEqual([-80, -100, 2]);
    expect(getSubtypes()).not.toContain('zoomEnd');
    vi.advanceTimersByTime(100);
    finger('end', 320, 100, 2);
    expect(events.find(({ subtype }) => subtype === 'zoomEnd')).toMatchObject({ newZoom: 2, oldZoom: 1 });
    expect([canvas.IsElasticConstraints(), signals.at(-1)]).toEqual([false, 'ready']);
  });

  it('lets the page scroll when panning is disabled, but still zooms', () => {
    canvas.setPanningEnabled(false);
    finger('start', 100);
    expect(finger('move', 150)).toBe(true);
    finger('start', 200, 100, 2);
    expect(finger('move', 250, 100, 2)).toBe(false);
    finger('end', 250, 100, 2);
    finger('end', 150);
    vi.advanceTimersByTime(1000);
    expect([canvas.getZoom() > 1, canvas.IsElasticConstraints()]).toEqual([true, false]);
  });

  it("lets the page scroll if the first move of a finger can't pan the content", () => {
    canvas.setMinPanY(0);
    canvas.setMaxPanY(0);
    const drag = (...ways: readonly (readonly [x: number, y: number])[]) => {
      finger('start', 100);
      const isLeft = ways.map(([x, y]) => finger('move', x, y));
      vi.advanceTimersByTime(100);
      finger('end', ...(ways.at(-1) ?? [100, 100]));
      return isLeft;
    };
    expect(drag([102, 130], [150, 130])).toEqual([true, true]);
    expect(place()).toEqual([0, 0, 1]);
    expect(drag([150, 102], [150, 200])).toEqual([false, false]);
    vi.advanceTimersByTime(1000);
    expect(place()).toEqual([50, 0, 1]);
  });

  it('lets a finger point at items after a long press, and pans otherwise', () => {
    items.addListeners(drawing.context.getStage());
    const over = vi.fn();
    items.associate(canvas, { showHoverEffect: over });
    finger('start', 100);
    vi.advanceTimersByTime(300);
    finger('move', 150);
    expect(place()).toEqual([0, 0, 1]);
    finger('end', 150);
    finger('start', 100);
    finger('move', 150);
    expect(place()).toEqual([50, 0, 1]);
    finger('end', 150);
    vi.advanceTimersByTime(1000);
    items.removeListeners(drawing.context.getStage());
  });
});
