/*
 * Turns clicks, taps and key presses on legend items into hide, show and drill events, and
 * collapses or expands sections. Whether a category is hidden is stored both in the legend's
 * options and on the item, and both change before listeners are told. On touch devices, a tap on a
 * double-clickable item waits in `#delayedTap` until it is clear whether a second tap follows.
 */
import type { Peer } from '../../plx/component/contract.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { ItemEventManager } from '../items/itemEventManager.ts';
import type { CollapseButton } from './collapseButton.ts';
import { areItemsToggles, getItemCategory, isItemHidden } from './itemState.ts';
import type { Legend } from './legend.ts';
import { isCollapsed } from './legendLayout.ts';
import { LegendObjPeer } from './legendObjPeer.ts';

/** Maximum time between the two taps of a double tap, in milliseconds. */
const DOUBLE_TAP_TIME = 300;

interface DelayedTap {
  readonly peer: Peer;
  readonly timer: ReturnType<typeof setTimeout>;
}

export class LegendEventManager extends ItemEventManager<Legend> {
  #delayedTap: DelayedTap | undefined;

  /** Drills into an item. */
  handleClick(peer: Peer | undefined, _event: BaseEvent): void {
    this.processDrillEvent(peer);
  }

  /**
   * Toggles the category of an item. Does nothing for buttons, for items without a category, or if
   * the options don't let items act as toggles.
   */
  processHideShowEvent(peer: Peer | undefined): void {
    const legend = this.getComponent();
    const options = legend?.getOptions();
    if (!legend || !options || !areItemsToggles(options) || !(peer instanceof LegendObjPeer)) return;
    const item = peer.getItem();
    const category = getItemCategory(item);
    if (category === undefined) return;
    const isHidden = isItemHidden(options, item);
    // Removing the category first prevents duplicates. With Cool hidden, toggling Hot gives [Cool,
    // Hot], and toggling Cool after that gives [Hot].
    const others = (options.hiddenCategories ?? []).filter((hidden) => hidden !== category);
    const hiddenCategories = isHidden ? others : [...others, category];
    options.hiddenCategories = hiddenCategories;
    // `isItemHidden` reports an item as hidden if either the list or this property says so, so
    // showing it has to change both.
    item.categoryVisibility = isHidden ? 'visible' : 'hidden';
    peer.updateAriaLabel();
    const event = isHidden
      ? EventFactory.newCategoryShowEvent(category, hiddenCategories)
      : EventFactory.newCategoryHideEvent(category, hiddenCategories);
    this.FireEvent(event, legend);
    // Comes after the event, because this can redraw the legend.
    legend.categoriesChanged();
  }

  onCollapseButtonClick(_event: BaseEvent, button: CollapseButton): void {
    const section = button.getSection();
    section.expanded = isCollapsed(section) ? 'on' : 'off';
    this.getComponent()?.render();
  }

  /** Hidden items can't be highlighted. */
  override ProcessRolloverEvent(event: BaseEvent, peer: Peer, isOver: boolean): void {
    const options = this.getComponent()?.getOptions();
    const isHidden = !!options && peer instanceof LegendObjPeer && isItemHidden(options, peer.getItem());
    // Leaving is still passed on for hidden items, and entering one is treated like leaving.
    super.ProcessRolloverEvent(event, peer, isOver && !isHidden);
  }

  protected override GetItems(): readonly Peer[] {
    return this.getComponent()?.getItemPeers() ?? [];
  }

  protected override GetHoverDelay(): number | string | undefined {
    return this.getComponent()?.getOptions().hoverBehaviorDelay;
  }

  /** If items can be hidden, a click hides them, and only a double click drills into them. */
  protected override Press(peer: Peer | undefined, event: BaseEvent): void {
    if (!(peer instanceof LegendObjPeer)) return;
    this.hideTooltip();
    if (peer.isToggle()) this.processHideShowEvent(peer);
    else this.handleClick(peer, event);
  }

  protected override OnDblClickInternal(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    if (peer?.isDoubleClickable?.()) this.handleClick(peer, event);
  }

  /**
   * Delays a tap until it can't become a double tap. Otherwise the first tap would hide the item that the second one
   * drills into.
   */
  protected override OnTap(event: ToolkitMouseEvent): void {
    const peer = this.GetLogicalObject(event.target);
    // Without the check for undefined, a tap beside all items would count as a second tap whenever
    // no tap is waiting.
    const isSecond = peer !== undefined && peer === this.#delayedTap?.peer;
    // Must follow the comparison, which needs the waiting tap, and stops the timer so that a
    // double tap doesn't also count as a click.
    this.#cancelDelayedTap();
    if (isSecond) this.OnDblClick(event);
    else if (!peer?.isDoubleClickable?.()) super.OnTap(event);
    else this.#delayedTap = { peer, timer: setTimeout(() => this.#handleDelayedTap(event), DOUBLE_TAP_TIME) };
  }

  override destroy(): void {
    // A timer that is still running would otherwise handle a click on a destroyed legend.
    this.#cancelDelayedTap();
    super.destroy();
  }

  #handleDelayedTap(event: ToolkitMouseEvent): void {
    this.#delayedTap = undefined;
    this.OnClick(event);
  }

  #cancelDelayedTap(): void {
    clearTimeout(this.#delayedTap?.timer);
    this.#delayedTap = undefined;
  }
}
