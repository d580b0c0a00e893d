import { DraggedBox } from '../drag/draggedBox.ts';
import { followDrag } from '../drag/followDrag.ts';
import { moveBox } from '../drag/resizeBox.ts';

type Step = 'dragStart' | 'drag' | 'dragStop';

/** What can be pressed in a title bar for itself. */
const controls = 'a, button, input, select, textarea, kx-button';

/** Lets the user move a dialog by its title bar, but not out of the page, until the signal. */
export function dragByTitleBar(
  dialog: HTMLElement,
  bar: HTMLElement,
  tell: (step: Step, event: Event, places: DraggedBox['places']) => void,
  signal: AbortSignal,
): void {
  dialog.classList.add('kx-draggable');
  signal.addEventListener('abort', () => dialog.classList.remove('kx-draggable', 'kx-dialog-dragging'));
  let box: DraggedBox | undefined;
  followDrag(
    bar,
    {
      start(event) {
        if (event.target instanceof Element && event.target.closest(controls)) return false;
        box = new DraggedBox(dialog, event);
        dialog.classList.add('kx-dialog-dragging');
        tell('dragStart', event, box.places);
        return true;
      },
      move(event) {
        if (!box) return;
        box.moveTo(moveBox(box.start, box.pullOf(event), box.area));
        tell('drag', event, box.places);
      },
      end(event) {
        dialog.classList.remove('kx-dialog-dragging');
        if (box) tell('dragStop', event, box.places);
        box = undefined;
      },
    },
    signal,
  );
}
