import { transitionEnd } from '../../kernel/animation/transitionEnd.ts';

/**
 * Slides a box to the height of its content, or shut, as its style sheet says. `ended` is aborted when another movement
 * takes over. Returns whether the box got there.
 */
export async function slide(box: HTMLElement, isOpen: boolean, ended: AbortSignal): Promise<boolean> {
  const from = box.hidden ? 0 : box.offsetHeight;
  box.hidden = false;
  box.style.maxHeight = `${from}px`;
  const to = isOpen ? box.scrollHeight : 0;
  if (from !== to) {
    box.classList.add('kx-collapsible-transition');
    // Without a look at it in between, the browser would draw the end alone.
    void box.offsetHeight;
    box.style.maxHeight = `${to}px`;
    await transitionEnd(box, ended);
  }
  if (ended.aborted) return false;
  settle(box, isOpen);
  return true;
}

/** Leaves an open box as high as its content becomes. */
export function settle(box: HTMLElement, isOpen: boolean): void {
  box.classList.remove('kx-collapsible-transition');
  box.style.maxHeight = isOpen ? '' : '0px';
  box.hidden = !isOpen;
}
