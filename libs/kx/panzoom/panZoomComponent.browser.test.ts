/*
 * Checks how a component keeps or replaces its canvas, reacts to keys and pans to focused items. A
 * small subclass draws a rectangle that is wider than the canvas, and key events go to the host
 * element of the drawing. Timers are fake, so a pan advances only when a test moves the clock.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PanZoomCanvasKeyboardHandler, PanZoomComponent } from '../ids/kxplx-panzoomcanvas.ts';
import {
  Agent,
  BaseComponentDefaults,
  type Displayable,
  EventManager,
  KeyboardEvent as Key,
  type Peer,
  Rect,
  Rectangle,
} from '../ids/kxplx-toolkit.ts';
import { useDrawing } from '../testing/drawing.testing.ts';

const drawing = useDrawing(400, 400);
let sketch: Sketch;

class Sketch extends PanZoomComponent {
  protected override readonly Defaults = new BaseComponentDefaults({ mirel: { animationDuration: 200 } });
  /**
   * Field initializers run right after `super` returns, so the constructor can already use this
   * manager.
   */
  protected override EventManager = new EventManager(drawing.context, undefined, this);

  constructor() {
    super(drawing.context);
    this.EventManager.setKeyboardHandler(new PanZoomCanvasKeyboardHandler(this, this.EventManager));
    this.EventManager.addListeners(this);
  }

  protected override Render(): void {
    super.Render();
    // A render that only changes the size keeps the canvas with its content. Adding the rectangle
    // again would duplicate it.
    if (!this.IsResize())
      this.getPanZoomCanvas()
        ?.getContentPane()
        .addChild(new Rect(drawing.context, 0, 0, 600, 300));
    this.RenderComplete();
  }
}

/** An item that every arrow key leads to, with a mock that counts its highlights. */
function itemAt(x: number, y: number, w: number): Peer & { showKeyboardFocusEffect: () => void } {
  const item = {
    getKeyboardBoundingBox: (space?: Displayable) => {
      // The box is given in the coordinates of the content, so the converted result follows the
      // current pan and zoom.
      const pane = sketch.getPanZoomCanvas()?.getContentPane();
      return pane?.ConvertCoordSpaceRect(new Rectangle(x, y, w, 20), space) ?? new Rectangle();
    },
    getNextNavigable: () => item,
    showKeyboardFocusEffect: vi.fn(),
  };
  return item;
}

const getPanAndZoom = () => {
  const canvas = sketch.getPanZoomCanvas();
  return [canvas?.getPanX(), canvas?.getPanY(), canvas?.getZoom()];
};

function press(key: string, keyCode: number, init: KeyboardEventInit = {}): boolean {
  return drawing.host.dispatchEvent(
    new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true, ...init }),
  );
}

beforeEach(() => {
  vi.useFakeTimers();
  Agent.setTouchDevice(false);
  // Makes the host focusable. The highlight after a pan requires the focus to be inside the
  // container.
  drawing.host.tabIndex = 0;
  sketch = new Sketch();
  drawing.context.getStage().addChild(sketch);
  sketch.render({}, 400, 400);
});

afterEach(() => {
  sketch.destroy();
  // Must run before the real timers return, because only fake timers can be counted.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

it('creates a new canvas for each render, but keeps it when only the size changes', () => {
  const first = sketch.getPanZoomCanvas();
  sketch.render(undefined, 300, 200);
  expect([sketch.getPanZoomCanvas() === first, first?.getSize()]).toEqual([true, { width: 300, height: 200 }]);
  sketch.render({}, 300, 200);
  expect([sketch.getPanZoomCanvas() === first, sketch.getNumChildren()]).toEqual([false, 1]);
  // A size without options has no effect before the first real render, so no canvas appears.
  const neverDrawn = new Sketch();
  neverDrawn.render(undefined, 300, 200);
  expect(neverDrawn.getPanZoomCanvas()).toBeUndefined();
  neverDrawn.destroy();
});

// Minus zooms around the center: 200 - 200 * 0.95 = 10. With 0, the content shrinks to 360 by 180,
// which leaves margins of 20 and 110.
it.each<[key: string, code: number, init: KeyboardEventInit, place: readonly number[]]>([
  ['PageUp', 33, {}, [0, 15, 1]],
  ['PageDown', 34, {}, [0, -15, 1]],
  ['PageUp', 33, { ctrlKey: true }, [15, 0, 1]],
  ['PageDown', 34, { shiftKey: true }, [-15, 0, 1]],
  ['-', 189, {}, [10, 10, 0.95]],
  ['0', 48, {}, [20, 110, 0.6]],
  ['0', 48, { ctrlKey: true }, [0, 0, 1]],
])('handles the key %s (%i, %j) by changing pan X, pan Y and zoom to %j', (key, code, init, expected) => {
  const isDefaultAllowed = press(key, code, init);
  expect(getPanAndZoom()).toEqual(expected.map((value) => expect.closeTo(value)));
  expect(isDefaultAllowed).toBe(!key.startsWith('Page'));
});

it('pans to an item that gets the keyboard focus, then highlights it', () => {
  const manager = sketch.getEventManager();
  const key = new Key(new KeyboardEvent('keydown'));
  drawing.host.focus();
  const inside = itemAt(100, 100, 50);
  sketch.ensureObjInViewport(key, inside);
  expect(sketch.isPanning()).toBe(false);
  // Ends at 470, which is 70 beyond the width of 400, so the pan goes to -70.
  const right = itemAt(420, 100, 50);
  manager?.setFocus(right);
  sketch.ensureObjInViewport(key, right);
  expect(sketch.isPanning()).toBe(true);
  vi.advanceTimersByTime(400);
  expect([getPanAndZoom(), sketch.isPanning()]).toEqual([[-70, 0, 1], false]);
  expect(right.showKeyboardFocusEffect).toHaveBeenCalledOnce();
  // An item that is wider than the canvas gets centered.
  const wide = itemAt(0, 100, 600);
  // At pan -70 the box starts at -70, so its center at 230 must move by -30 to reach 200. The
  // focus is still on the previous item, hence no highlight.
  sketch.ensureObjInViewport(key, wide);
  vi.advanceTimersByTime(400);
  expect(getPanAndZoom()).toEqual([-100, 0, 1]);
  expect(wide.showKeyboardFocusEffect).not.toHaveBeenCalled();
});
