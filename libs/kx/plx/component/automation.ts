import type { Displayable } from '../scene/displayable.ts';
import { findOwner } from '../scene/owners.ts';

/**
 * Names the parts of a component for those who test an application: "tooltip", and what a subclass adds, such as "item[1][0]". These
 * names stay while the drawing changes.
 */
export class Automation<Component extends Displayable = Displayable> {
  static readonly TOOLTIP_SUBID = 'tooltip';

  protected readonly component: Component;

  constructor(component: Component) {
    this.component = component;
  }

  /** What the element draws, itself or together with others. */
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

  /** The tooltip that is on show. Some components have one of their own besides the common one. */
  protected GetTooltipElement(key?: string): Element | undefined {
    const manager = this.component.getCtx().getTooltipManager(key);
    return manager.isShown() ? manager.getTooltipElem() : undefined;
  }

  protected IsTooltipElement(element: Element): boolean {
    return element.id.startsWith('_plxTooltip');
  }
}
