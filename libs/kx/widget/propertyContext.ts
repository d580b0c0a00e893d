/** Marks an element as a container, for defaults that depend on it. */
export const containerAttribute = 'data-kx-container';

/** Position of a widget in the page, for defaults that depend on it. */
export interface PropertyContext {
  /** Names of the containers around the widget, the nearest first. */
  readonly containers: readonly string[];
  readonly element: HTMLElement;
  readonly isCustomElement: boolean;
  readonly customElement?: HTMLElement;
}

export function findContainers(start: Element): readonly string[] {
  const container = start.closest(`[${containerAttribute}]`);
  if (!container) return [];
  const name = container.getAttribute(containerAttribute) ?? '';
  return [name, ...(container.parentElement ? findContainers(container.parentElement) : [])];
}
