import type { Runtime } from 'vkcore';

/** In pixels. What takes less of the window is a bar of the browser. */
const lowestKeyboard = 100;

/**
 * Tells the style sheets as `--keyboard-room` how much of the page the phone's keyboard covers. Many browsers lay it over the
 * page, with all that stands at the lower edge: the button that saves a form, the answers to a search, the end of a list.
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
    // What has moved up with the keyboard may cover the very field that it came for.
    if (isHigher) document.activeElement?.scrollIntoView({ block: 'nearest' });
  };
  const measure = () => {
    // Who has zoomed in sees less of the page, too, and moves over it by themselves.
    if (view.scale !== 1) {
      show(0);
      return;
    }
    // Some browsers push the page up to show the field. One that fills the window has made room for it by itself.
    if (view.offsetTop > 0 && page.scrollHeight <= innerHeight) scrollTo(0, 0);
    const covered = Math.round(innerHeight - view.offsetTop - view.height);
    show(covered >= lowestKeyboard ? covered : 0);
  };
  for (const type of ['resize', 'scroll']) view.addEventListener(type, measure, { signal: ended });
  ended.addEventListener('abort', () => show(0));
  measure();
}
