import type { Displayable } from '../scene/displayable.ts';
import { findOwner } from '../scene/owners.ts';

/**
 * Names the parts of a component for applications' tests: "tooltip", and names that subclasses add, such as
 * "item[1][0]". These names don't change when the drawing does.
 */
export class Automation<Component extends Displayable = Displayable> {
  static readonly TOOLTIP_SUBID = 'tooltip';

  protected readonly component: Component;

  constructor(component: Component) {
    this.component = component;
  }

  /** Returns the node that the element belongs to. */
  static _findDisplayable(element: Element | null): Displayable | undefined {
    return findOwner(element);
  }

  getSubIdForDomElement(element: Element | null): string | undefined {
    const node = Automation._findDisplayable(element);
    if (node) return this.GetSubIdForDomElement(node);
    return element && this.IsTooltipElement(element) ? Automation.TOOLTIP_SUBID : undefined;
  }

  /** Subclasses add the elements of their own parts. */
  getDomElementForSubId(subId: string): Element | undefined {
    return subId === Automation.TOOLTIP_SUBID ? this.GetTooltipElement() : undefined;
  }

  protected GetSubIdForDomElement(_node: Displayable): string | undefined {
    return undefined;
  }

  /** Returns the tooltip if it's visible. Some components have their own tooltip besides the shared one. */
  protected GetTooltipElement(key?: string): Element | undefined {
    const manager = this.component.getCtx().getTooltipManager(key);
    return manager.isShown() ? manager.getTooltipElem() : undefined;
  }

  protected IsTooltipElement(element: Element): boolean {
    return element.id.startsWith('_plxTooltip');
  }
}
