import type { Peer } from '../component/contract.ts';
import { Displayable } from '../scene/displayable.ts';
import type { EventManager } from './eventManager.ts';

/** Shows the tooltips of items, and describes items to screen readers. */
export class ItemTips {
  #escapeListener: AbortController | undefined;

  constructor(private readonly manager: EventManager) {}

  /** Shows the tooltip of an item. Returns false if it has none, or if tooltips are disabled. */
  show(pageX: number, pageY: number, peer: Peer, target: Displayable | undefined): boolean {
    const { manager } = this;
    if (!manager.getTooltipsEnabled(peer)) return false;
    const context = manager.getCtx();
    const { x, y } = context.pageToStageCoords(pageX, pageY);
    // A datatip appears immediately, a tooltip after a delay.
    const datatip = peer.getDatatip?.(target, x, y);
    const content = datatip || peer.getTooltip?.(target, x, y);
    if (!content) return false;
    manager.CustomTooltipManager?.clearActionTooltip();
    const color = peer.getDatatipColor?.();
    const tooltips = context.getTooltipManager();
    if (datatip) tooltips.showDatatip(pageX, pageY, datatip, color);
    else tooltips.showTooltip(pageX, pageY, content, { isTracking: true, borderColor: color });
    this.#listenForEscape();
    manager.TooltipLaunched(content, color);
    manager.DispatchElementEvent('tooltiplaunched');
    return true;
  }

  hide(): void {
    this.manager.getCtx().getTooltipManager().hideTooltip();
    this.manager.TooltipHidden();
    this.stopListening();
  }

  /** Tells screen readers which item the user is at. Without `displayable`, uses the node that the peer returns. */
  updateActiveElement(peer: Peer, displayable: Displayable | undefined): void {
    const firstNode = displayable ?? peer.getDisplayable?.() ?? peer.getDisplayables?.()[0] ?? peer;
    if (!(firstNode instanceof Displayable)) return;
    let node: Displayable = firstNode;
    if (peer.getAriaLabel) {
      const label = peer.getAriaLabel();
      if (label) {
        // Screen readers ignore the label of a shape without a role.
        if (!node.getAriaRole()) node.setAriaRole('img');
        node.setAriaProperty('label', label);
      }
    } else {
      for (let parent = node.getParent(); parent && !node.getAriaRole(); parent = node.getParent()) node = parent;
    }
    const context = this.manager.getCtx();
    if (node !== context.getStage()) context.setActiveElement(node);
  }

  /** Stops listening for the Escape key. */
  stopListening(): void {
    this.#escapeListener?.abort();
    this.#escapeListener = undefined;
  }

  /** Escape closes only the tooltip, and not also a dialog around the drawing. */
  #listenForEscape(): void {
    if (this.#escapeListener) return;
    this.#escapeListener = new AbortController();
    const close = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      const isShown = this.manager.getCtx().getTooltipManager().isShown();
      this.manager.hideTooltip();
      if (isShown) event.preventDefault();
    };
    document.documentElement.addEventListener('keydown', close, { capture: true, signal: this.#escapeListener.signal });
  }
}
