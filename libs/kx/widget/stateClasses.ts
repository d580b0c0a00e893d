const stateClasses = ['kx-hover', 'kx-focus', 'kx-focus-highlight', 'kx-active'] as const;
const selector = stateClasses.map((name) => `.${name}`).join();

/** Takes from an element and all inside it what shows that the user points at it, presses it or is in it. */
export function removeStateClasses(element: Element): void {
  element.classList.remove(...stateClasses);
  for (const inner of element.querySelectorAll(selector)) inner.classList.remove(...stateClasses);
}
