/*
 * Translates between drawn legend items and the names that tests use for them, with one private
 * method that builds the name for both directions.
 */
import { Automation } from '../../plx/component/automation.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import type { Legend } from './legend.ts';
import { LegendObjPeer } from './legendObjPeer.ts';

/** Finds items for UI tests by names such as "section[0]:item[2]", or "section[0][1]:item[2]" in a nested section. */
export class LegendAutomation extends Automation<Legend> {
  override getDomElementForSubId(subId: string): Element | undefined {
    // Compares names instead of parsing the ID. Only items of the latest render can be found, and
    // other IDs go to the base class.
    const peer = this.component.getItemPeers().find((item) => this.#nameOf(item) === subId);
    return peer ? peer.getTargetElem() : super.getDomElementForSubId(subId);
  }

  protected override GetSubIdForDomElement(node: Displayable): string | undefined {
    const peer = this.component.getEventManager().GetLogicalObject(node);
    return peer instanceof LegendObjPeer ? this.#nameOf(peer) : undefined;
  }

  #nameOf(peer: LegendObjPeer): string {
    const { sections, index } = peer.getPath();
    // Sections [0, 1] and index 2 give "section[0][1]:item[2]".
    return `section${sections.map((section) => `[${section}]`).join('')}:item[${index}]`;
  }
}
