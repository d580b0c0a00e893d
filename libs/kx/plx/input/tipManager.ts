import type { Peer } from '../component/contract.ts';
import { Displayable } from '../scene/displayable.ts';
import type { BaseEvent } from './baseEvent.ts';
import type { ItemMenu } from './itemMenu.ts';
import { type ManagedComponent, PeerManager } from './peerManager.ts';

/** Shows what an item has to say, to the eye and to screen readers. */
export abstract class TipManager<Component extends ManagedComponent = ManagedComponent> extends PeerManager<Component> {
  /** The menu of the drawing, where it has one. */
  protected CustomTooltipManager: ItemMenu | undefined;
  #isTooltipEnabled = true;
  #escapeListener: AbortController | undefined;

  setTooltipsEnabled(isEnabled: boolean): void {
    this.#isTooltipEnabled = isEnabled;
  }

  /** Components may answer differently for each item. */
  getTooltipsEnabled(_peer?: Peer): boolean {
    return this.#isTooltipEnabled;
  }

  /** Once for each event: an item of a nested component comes before one of those around it. */
  ProcessObjectTooltip(event: BaseEvent, pageX: number, pageY: number, peer: Peer, target?: Displayable): void {
    if (this.GetEventInfo(event, 'tooltipDisplayed')) return;
    if (this.#showTooltip(pageX, pageY, peer, target)) this.SetEventInfo(event, 'tooltipDisplayed', true);
    else this.hideTooltip();
  }

  hideTooltip(): void {
    this.getCtx().getTooltipManager().hideTooltip();
    this.TooltipHidden();
    this.#escapeListener?.abort();
    this.#escapeListener = undefined;
  }

  /** Tells screen readers which item the user is at. Without a node it is the one that the peer names. */
  UpdateActiveElement(peer: Peer, displayable?: Displayable): void {
    const named = displayable ?? peer.getDisplayable?.() ?? peer.getDisplayables?.()[0] ?? peer;
    if (!(named instanceof Displayable)) return;
    let node: Displayable = named;
    if (peer.getAriaLabel) {
      const label = peer.getAriaLabel();
      if (label) node.setAriaProperty('label', label);
    } else {
      for (let parent = node.getParent(); parent && !node.getAriaRole(); parent = node.getParent()) node = parent;
    }
    if (node !== this.getCtx().getStage()) this.getCtx().setActiveElement(node);
  }

  /** Ends what would go on after the component has gone. */
  destroy(): void {
    this.#escapeListener?.abort();
  }

  protected TooltipLaunched(_content: unknown, _color: string | undefined): void {}

  protected TooltipHidden(): void {}

  #showTooltip(pageX: number, pageY: number, peer: Peer, target: Displayable | undefined): boolean {
    if (!this.getTooltipsEnabled(peer)) return false;
    const { x, y } = this.getCtx().pageToStageCoords(pageX, pageY);
    const datatip = peer.getDatatip?.(target, x, y);
    const content = datatip || peer.getTooltip?.(target, x, y);
    if (!content) return false;
    this.CustomTooltipManager?.clearActionTooltip();
    const color = peer.getDatatipColor?.();
    const manager = this.getCtx().getTooltipManager();
    if (datatip) manager.showDatatip(pageX, pageY, datatip, color);
    else manager.showTooltip(pageX, pageY, content, { isTracking: true, borderColor: color });
    this.#listenForEscape();
    this.TooltipLaunched(content, color);
    this.DispatchElementEvent('tooltiplaunched');
    return true;
  }

  /** The key closes the tooltip alone, and not a dialog around the drawing as well. */
  #listenForEscape(): void {
    if (this.#escapeListener) return;
    this.#escapeListener = new AbortController();
    const close = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      const isShown = this.getCtx().getTooltipManager().isShown();
      this.hideTooltip();
      if (isShown) event.preventDefault();
    };
    document.documentElement.addEventListener('keydown', close, { capture: true, signal: this.#escapeListener.signal });
  }
}
