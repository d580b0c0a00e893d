/*
 * Translates in both directions between names such as "item[2]" and the items of a component. A
 * subclass supplies the map from data index to item, on which the lookups and the count rely.
 */
import { Automation } from '../../plx/component/automation.ts';
import type { Peer } from '../../plx/component/contract.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';

interface ItemComponent extends Displayable {
  getEventManager(): { GetLogicalObject(node: Displayable): Peer | undefined };
}

/** Finds the items of a component for UI tests. Names such as "item[0]" contain the item's index in the data. */
export abstract class ItemAutomation<Component extends ItemComponent, Item extends Peer> extends Automation<Component> {
  protected abstract GetItems(): ReadonlyMap<number, Item>;

  override getDomElementForSubId(subId: string): Element | undefined {
    // The pattern must match the whole name. "item[12]" yields index 12, while "item[-1]" goes to
    // the base class. An index that is not in the map gives undefined.
    const index = /^item\[(\d+)\]$/.exec(subId)?.[1];
    return index === undefined
      ? super.getDomElementForSubId(subId)
      : this.GetItems().get(Number(index))?.getTargetElem?.();
  }

  getItemCount(): number {
    return this.GetItems().size;
  }

  protected override GetSubIdForDomElement(node: Displayable): string | undefined {
    const peer = this.component.getEventManager().GetLogicalObject(node);
    const found = [...this.GetItems()].find(([, item]) => item === peer);
    return found && `item[${found[0]}]`;
  }
}
