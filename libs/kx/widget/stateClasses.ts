const stateClasses = ['kx-hover', 'kx-focus', 'kx-focus-highlight', 'kx-active'] as const;
const selector = stateClasses.map((name) => `.${name}`).join();

/** Removes the classes for hovered, focused and pressed elements from an element and everything inside it. */
export function removeStateClasses(element: Element): void {
  element.classList.remove(...stateClasses);
  for (const inner of element.querySelectorAll(selector)) inner.classList.remove(...stateClasses);
}
