/** Where a widget stands, for defaults that depend on it. */
export interface PropertyContext {
  /** What the elements around the widget call themselves in "data-kx-container", the nearest first. */
  readonly containers: readonly string[];
  readonly element: HTMLElement;
  readonly isCustomElement: boolean;
  readonly customElement?: HTMLElement;
}

export function findContainers(start: Element): readonly string[] {
  const names: string[] = [];
  for (let element = start.closest('[data-kx-container]'); element; ) {
    names.push(element.getAttribute('data-kx-container') ?? '');
    element = element.parentElement?.closest('[data-kx-container]') ?? null;
  }
  return names;
}
