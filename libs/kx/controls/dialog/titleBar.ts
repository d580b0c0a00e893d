/*
 * Moves a dialog while its title bar is held with the pointer. A press on the bar measures the
 * dialog once through DraggedBox; after that each pointer event becomes a total distance from the
 * press, which moveBox clamps to the page before the result goes to the dialog's styles. The
 * callback hears of the start, the moves and the stop, with the places at that moment.
 */
import { followPointer } from '../../widget/gestures/followPointer.ts';
import { DraggedBox } from '../drag/draggedBox.ts';
import { moveBox } from '../drag/resizeBox.ts';

type Step = 'dragStart' | 'drag' | 'dragStop';

/** Controls in a title bar that don't start dragging. */
const controls = 'a, button, input, select, textarea, kx-button';

/** Lets the user drag a dialog by its title bar within the page, until the signal is aborted. */
export function dragByTitleBar(
  dialog: HTMLElement,
  bar: HTMLElement,
  notify: (step: Step, event: Event, places: DraggedBox['places']) => void,
  signal: AbortSignal,
): void {
  dialog.classList.add('kx-draggable');
  signal.addEventListener('abort', () => dialog.classList.remove('kx-draggable', 'kx-dialog-dragging'));
  let isDragging = false;
  const startDrag = (press: PointerEvent) => {
    const isOnControl = press.target instanceof Element && press.target.closest(controls);
    if (isDragging || press.button !== 0 || isOnControl) return;
    isDragging = true;
    const box = new DraggedBox(dialog, press);
    // Without an event of its own, the stop is reported with the last move, or with the press if
    // the pointer never moved.
    let lastEvent = press;
    const move = (event: PointerEvent) => {
      lastEvent = event;
      box.moveTo(moveBox(box.start, box.distanceTo(event), box.area));
      notify('drag', event, box.places);
    };
    const end = (event = lastEvent) => {
      isDragging = false;
      dialog.classList.remove('kx-dialog-dragging');
      notify('dragStop', event, box.places);
    };
    dialog.classList.add('kx-dialog-dragging');
    notify('dragStart', press, box.places);
    followPointer(press, { move, end, holder: bar }, signal);
  };
  bar.addEventListener('pointerdown', startDrag, { signal });
}
