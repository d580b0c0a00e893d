/*
 * Runs the focus handling on real elements: first a page that loses an entry or a button, then a
 * page that is redrawn in another order. Each test aborts its signal at the end, which stops the
 * listeners and observers.
 */
import { expect, it } from 'vitest';
import { findFocusPlace, keepFocusInLists, returnFocus } from './focusPlace.ts';

// In the first case, button 1 of entry 0 has the focus. One entry with one button remains, so the
// button index is capped to 0, which is 'Second'. In the last case the section has no button left,
// so the last list button before it gets the focus.
it.each([
  { removed: 'the entry', selector: 'li:first-child', expected: 'Second' },
  { removed: 'the button', selector: 'li:first-child button:last-child', expected: 'Show more' },
  { removed: 'the only button below the list', selector: 'section button', expected: 'Second' },
])('moves the focus to the nearest button of a list after $removed was removed', async ({ selector, expected }) => {
  const page = document.createElement('div');
  page.innerHTML = `
    <ul><li><button>Show more</button><button>First</button></li><li><button>Second</button></li></ul>
    <section class="kx-vkm-component"><button>Try again</button></section>`;
  document.body.append(page);
  const controller = new AbortController();
  // Must run before the focus moves, since it learns the button from `focusin`.
  keepFocusInLists(page, controller.signal);
  const removed = page.querySelector(selector);
  const button = removed?.matches('button') ? removed : removed?.querySelector('button:last-child');
  if (button instanceof HTMLElement) button.focus();
  removed?.remove();
  await expect.poll(() => document.activeElement?.textContent).toBe(expected);
  controller.abort();
  page.remove();
});

it('returns the focus to the button of the same section, even if the sections have changed their order', () => {
  const page = document.createElement('div');
  const draw = (...titles: readonly string[]) => {
    page.innerHTML = titles.map((title) => `<li><button aria-description="${title}">Add</button></li>`).join('');
  };
  document.body.append(page);
  const controller = new AbortController();
  draw('Tasks', 'Notes');
  let place: ReturnType<typeof findFocusPlace>;
  page.addEventListener('focusin', (event) => {
    place = findFocusPlace(page, event);
  });
  page.querySelector<HTMLElement>('li:last-child button')?.focus();
  // 'Notes' moves from index 1 to 0 and both labels are 'Add', so only the description leads to
  // the right button.
  draw('Notes', 'Tasks');
  if (place) returnFocus(page, place, controller.signal);
  expect(document.activeElement?.ariaDescription).toBe('Notes');
  controller.abort();
  page.remove();
});
