/*
 * Translates key presses into pan and zoom calls on a component's canvas. The canvas is asked for
 * again at each key press, because a render can replace it. A key that fits no case, or that
 * arrives while there is no canvas, goes to the base class.
 */
import type { Peer } from '../plx/component/contract.ts';
import type { EventManager } from '../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../plx/input/keyboard/keyboardHandler.ts';
import type { PanZoomCanvas } from './panZoomCanvas.ts';

interface CanvasOwner {
  getPanZoomCanvas(): PanZoomCanvas | undefined;
}

const { PAGE_UP, PAGE_DOWN, ZERO, NUMPAD_ZERO, isEquals, isPlus, isMinus, isUnderscore } = ToolkitKeyboardEvent;

/**
 * Pans with Page Up and Page Down (horizontally with Ctrl or Shift), zooms with plus and minus, and shows all content
 * with 0.
 */
export class PanZoomCanvasKeyboardHandler<
  Owner extends CanvasOwner = CanvasOwner,
  Manager extends EventManager = EventManager,
> extends KeyboardHandler<Manager> {
  protected readonly component: Owner;

  constructor(component: Owner, eventManager: Manager) {
    super(eventManager);
    this.component = component;
  }

  override processKeyDown(event: ToolkitKeyboardEvent): Peer | undefined {
    const canvas = this.component.getPanZoomCanvas();
    const { keyCode } = event;
    // Makes the page keys pan horizontally, but excludes 0, so Ctrl+0 goes to the base class.
    const isModified = event.ctrlKey || event.shiftKey;
    const isPage = keyCode === PAGE_UP || keyCode === PAGE_DOWN;
    if (canvas && isPage) {
      // Page Up increases the pan offset, which moves the content down. With an increment of 15,
      // it pans by 0, 15, or with Ctrl by 15, 0.
      const step = keyCode === PAGE_UP ? canvas.getPanIncr() : -canvas.getPanIncr();
      canvas.panBy(isModified ? step : 0, isModified ? 0 : step);
      // Keeps the browser from scrolling the page as well.
      event.preventDefault();
    } else if (canvas && (isEquals(event) || isPlus(event))) canvas.zoomTo(canvas.getZoom() + canvas.getZoomIncr());
    else if (canvas && (isMinus(event) || isUnderscore(event))) canvas.zoomTo(canvas.getZoom() - canvas.getZoomIncr());
    else if (canvas && (keyCode === ZERO || keyCode === NUMPAD_ZERO) && !isModified) canvas.zoomToFit();
    else return super.processKeyDown(event);
    return undefined;
  }
}
