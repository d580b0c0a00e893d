import { compareValues } from '../../kernel/equality.ts';
import type { BaseOptions, Id, ManagedComponent, Peer } from '../../plx/component/contract.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { EventFactory } from '../../plx/input/eventFactory.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import type { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';

interface HoverOptions extends BaseOptions {
  hoverBehavior?: string;
  highlightMatch?: 'any' | 'all';
}

interface ItemComponent extends ManagedComponent {
  getOptions(): HoverOptions;
}

/** An item that the user may be able to drill into. */
export interface DrillablePeer extends Peer {
  getId(): Id;
  isDrillable(): boolean;
}

const isDrillable = (peer: Peer | undefined): peer is DrillablePeer =>
  !!peer && 'isDrillable' in peer && typeof peer.isDrillable === 'function' && peer.isDrillable() === true;

const HOVER_DELAY = 200;

/**
 * Event handling that legends, picto charts and tag clouds share: pointing at an item dims those of other categories,
 * and items can be drilled into.
 */
export abstract class ItemEventManager<Component extends ItemComponent> extends EventManager<Component> {
  /** Returns the items that hovering can dim. */
  protected abstract GetItems(): readonly Peer[];
  protected abstract GetHoverDelay(): number | string | undefined;
  /** Called for a click or tap, in addition to selecting the item. */
  protected abstract Press(peer: Peer | undefined, event: BaseEvent): void;

  /** Highlights the item's categories, and notifies the application, which can highlight them elsewhere too. */
  override ProcessRolloverEvent(_event: BaseEvent, peer: Peer, isOver: boolean): void {
    const options = this.getComponent()?.getOptions();
    if (!options || !this.IsHoverOn(options.hoverBehavior)) return;
    const categories = peer.getCategories?.() ?? [];
    options.highlightedCategories = isOver ? [...categories] : [];
    this.RolloverHandler.processEvent(
      EventFactory.newCategoryHighlightEvent(isOver ? categories : [], isOver),
      () => this.GetItems(),
      {
        firstDelay: CSSStyle.getTimeMilliseconds(this.GetHoverDelay()) ?? HOVER_DELAY,
        isAnyMatch: options.highlightMatch === 'any',
      },
    );
  }

  protected override OnClickInternal(event: ToolkitMouseEvent): void {
    this.Press(this.GetLogicalObject(event.target), event);
  }

  protected IsHoverOn(behavior: string | undefined): boolean {
    return behavior !== undefined && behavior !== 'none';
  }

  /**
   * Call this after a redraw. Keeps the keyboard focus at the same item, or moves it to the first item if that one is
   * gone.
   */
  moveFocus(items: readonly Peer[]): void {
    const old = this.getFocus();
    const id = old?.getId?.();
    const sameItem = id === undefined ? undefined : items.find((item) => compareValues(item.getId?.(), id));
    this.setFocus(sameItem ?? items[0]);
    const hasFocus = this.getCtx().getContainer().contains(document.activeElement);
    if (hasFocus) this.showFocus(old?.isShowingKeyboardFocusEffect?.() === true);
  }

  processDrillEvent(peer: Peer | undefined): void {
    if (isDrillable(peer)) this.FireEvent(EventFactory.newDrillEvent(peer.getId()), this.getComponent());
  }
}

export const isKeyboardEvent = (event: BaseEvent): event is ToolkitKeyboardEvent => 'keyCode' in event;
