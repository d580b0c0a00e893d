/*
 * Supplies the shared event handling of items with what is specific to a tag cloud: its words, its
 * hover and touch options, and the action of a press. Options are read from the component on each
 * call, so nothing is cached here.
 */
import type { Peer } from '../../plx/component/contract.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import type { TouchResponse } from '../../plx/input/touch/touchResponse.ts';
import { ItemEventManager } from '../items/itemEventManager.ts';
import type { TagCloud } from './tagCloud.ts';
import { TagCloudObjPeer } from './tagCloudItem.ts';

export class TagCloudEventManager extends ItemEventManager<TagCloud> {
  override GetTouchResponse(): TouchResponse | undefined {
    return this.getComponent()?.getOptions().touchResponse;
  }

  protected override GetItems(): readonly Peer[] {
    return this.getComponent()?.getObjects() ?? [];
  }

  protected override GetHoverDelay(): number | string | undefined {
    return this.getComponent()?.getOptions().styleDefaults?.hoverBehaviorDelay;
  }

  protected override IsHoverOn(behavior: string | undefined): boolean {
    return behavior === 'dim';
  }

  /**
   * Does nothing for a missing peer, a peer of another kind, or a word without a usable link.
   */
  protected override Press(peer: Peer | undefined): void {
    if (peer instanceof TagCloudObjPeer) peer.getLinkCallback()?.();
  }

  /**
   * Enter takes the same path as a press. It's consumed and reported as handled even if the
   * focused word has no link.
   */
  override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    if (event.keyCode !== ToolkitKeyboardEvent.ENTER) return super.ProcessKeyboardEvent(event);
    this.Press(this.getFocus());
    EventManager.consumeEvent(event);
    return true;
  }
}
