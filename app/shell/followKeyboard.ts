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
  let shownHeight = 0;

  const setHeight = (height: number) => {
    if (height === shownHeight) return;
    const isHigher = height > shownHeight;
    shownHeight = height;
    page.style.setProperty('--keyboard-room', shownHeight > 0 ? `${shownHeight}px` : '');
    // Elements that move up with the keyboard may cover the focused field.
    if (isHigher) document.activeElement?.scrollIntoView({ block: 'nearest' });
  };
  const measure = () => {
    // If the user has zoomed in, a small visible area doesn't mean that there is a keyboard.
    if (view.scale !== 1) {
      setHeight(0);
      return;
    }
    // Some browsers scroll the page up to show the field. Undoes that if the page isn't longer than the window: it has
    // already made room for the keyboard.
    if (view.offsetTop > 0 && page.scrollHeight <= innerHeight) scrollTo(0, 0);
    const covered = Math.round(innerHeight - view.offsetTop - view.height);
    setHeight(covered >= minKeyboardHeight ? covered : 0);
  };
  for (const type of ['resize', 'scroll']) view.addEventListener(type, measure, { signal: ended });
  ended.addEventListener('abort', () => setHeight(0));
  measure();
}
