import { Agent } from '../util/agent.ts';
import { AriaUtils } from './ariaUtils.ts';
import type { Displayable } from './displayable.ts';
import { setAttribute } from './svgElements.ts';

/** Elements whose label was set by a drawing. Labels from the application are kept. */
const labeled = new WeakSet<Element>();

function newActiveId(node: Displayable): string {
  const id = node.getId();
  const random = Agent.isEnvironmentTest() ? '' : Math.floor(Math.random() * 1e9);
  return `_plxActiveElement${random}${typeof id === 'string' || typeof id === 'number' ? `_${id}` : ''}`;
}

/** ARIA attributes of the element around a drawing. */
export class DrawingAria {
  readonly #element: Element;
  /** True if the application has set a role. The drawing then keeps it. */
  readonly #hasOwnRole: boolean;
  #active: Element | undefined;
  /** Whether the active element got its id only because it's active. */
  #hasNewId = false;

  constructor(element: Element) {
    this.#element = element;
    this.#hasOwnRole = element.hasAttribute('role');
  }

  setLabel(label: string | undefined): void {
    if (this.#element.hasAttribute('aria-label') && !labeled.has(this.#element)) return;
    labeled.add(this.#element);
    setAttribute(this.#element, 'aria-label', AriaUtils.processAriaLabel(label) || undefined);
  }

  setRole(role: string | undefined): void {
    if (!this.#hasOwnRole) setAttribute(this.#element, 'role', role || undefined);
  }

  setActive(node: Displayable): void {
    if (this.#hasNewId) this.#active?.removeAttribute('id');
    const element = node.getElem();
    this.#active = element;
    this.#hasNewId = !element.id;
    if (this.#hasNewId) element.id = newActiveId(node);
    node.applyAriaProperties();
    this.update();
  }

  /** Waits for the end of the task, because most nodes are only removed to be inserted at another position. */
  handleRemoval(removed: Element): void {
    if (this.#active && removed.contains(this.#active)) queueMicrotask(() => this.update());
  }

  /** Call this after the drawing has changed. The active element may have left the drawing, or returned to it. */
  update(): void {
    const element = this.#active;
    if (!element) return;
    const isReported = this.#element.getAttribute('role') === 'application' && this.#element.contains(element);
    setAttribute(this.#element, 'aria-activedescendant', isReported ? element.id : undefined);
  }
}
