import type { Peer } from '../../plx/component/contract.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import { ItemEventManager } from '../items/itemEventManager.ts';
import type { CollapseButton } from './collapseButton.ts';
import { areItemsToggles, getItemCategory, isItemHidden } from './itemState.ts';
import type { Legend } from './legend.ts';
import { isCollapsed } from './legendLayout.ts';
import { LegendObjPeer } from './legendObjPeer.ts';

export class LegendEventManager extends ItemEventManager<Legend> {
  /** What a click does besides hiding and showing: the keyboard does both, one after the other. */
  handleClick(peer: Peer | undefined, _event: BaseEvent): void {
    this.processDrillEvent(peer);
  }

  processHideShowEvent(peer: Peer | undefined): void {
    const legend = this.getComponent();
    const options = legend?.getOptions();
    if (!legend || !options || !areItemsToggles(options) || !(peer instanceof LegendObjPeer)) return;
    const item = peer.getItem();
    const category = getItemCategory(item);
    if (category === undefined) return;
    const isHidden = isItemHidden(options, item);
    const others = (options.hiddenCategories ?? []).filter((hidden) => hidden !== category);
    const hiddenCategories = isHidden ? others : [...others, category];
    options.hiddenCategories = hiddenCategories;
    item.categoryVisibility = isHidden ? 'visible' : 'hidden';
    peer.updateAriaLabel();
    const event = isHidden
      ? EventFactory.newCategoryShowEvent(category, hiddenCategories)
      : EventFactory.newCategoryHideEvent(category, hiddenCategories);
    this.FireEvent(event, legend);
    legend.categoriesChanged();
  }

  onCollapseButtonClick(_event: BaseEvent, button: CollapseButton): void {
    const section = button.getSection();
    section.expanded = isCollapsed(section) ? 'on' : 'off';
    this.getComponent()?.render();
  }

  /** What is hidden can't stand out among what is not. */
  protected override ProcessRolloverEvent(event: BaseEvent, peer: Peer, isOver: boolean): void {
    const options = this.getComponent()?.getOptions();
    const isHidden = !!options && peer instanceof LegendObjPeer && isItemHidden(options, peer.getItem());
    super.ProcessRolloverEvent(event, peer, isOver && !isHidden);
  }

  protected override GetItems(): readonly Peer[] {
    return this.getComponent()?.getItemPeers() ?? [];
  }

  protected override GetHoverDelay(): number | string | undefined {
    return this.getComponent()?.getOptions().hoverBehaviorDelay;
  }

  /** A tap that leads somewhere hides nothing. */
  protected override Press(peer: Peer | undefined, event: BaseEvent): void {
    if (!(peer instanceof LegendObjPeer)) return;
    this.hideTooltip();
    this.handleClick(peer, event);
    if (!peer.isDrillable()) this.processHideShowEvent(peer);
  }
}
