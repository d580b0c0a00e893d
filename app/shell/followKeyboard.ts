import type { Runtime } from 'vkcore';

/** Minimum height of a keyboard, in pixels. Anything smaller is a browser bar. */
const minKeyboardHeight = 100;

/**
 * Sets `--keyboard-room` to the height that the phone's keyboard covers. Many browsers show it on top of the page,
 * where it would hide everything at the lower edge, such as the button that saves a form.
 */
export function followKeyboard({ ended }: Runtime): void {
  const view = window.visualViewport;
  if (!view) return;
  const { documentElement: page } = document;
  let room = 0;

  const show = (wanted: number) => {
    if (wanted === room) return;
    const isHigher = wanted > room;
    room = wanted;
    page.style.setProperty('--keyboard-room', room > 0 ? `${room}px` : '');
    // Elements that move up with the keyboard may cover the focused field.
    if (isHigher) document.activeElement?.scrollIntoView({ block: 'nearest' });
  };
  const measure = () => {
    // Zooming in also makes the visible area smaller, and the user moves it around themselves.
    if (view.scale !== 1) {
      show(0);
      return;
    }
    // Some browsers scroll the page up to show the field. That isn't needed if the page fills the window, since it has
    // already made room.
    if (view.offsetTop > 0 && page.scrollHeight <= innerHeight) scrollTo(0, 0);
    const covered = Math.round(innerHeight - view.offsetTop - view.height);
    show(covered >= minKeyboardHeight ? covered : 0);
  };
  for (const type of ['resize', 'scroll']) view.addEventListener(type, measure, { signal: ended });
  ended.addEventListener('abort', () => show(0));
  measure();
}
