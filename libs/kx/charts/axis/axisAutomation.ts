/*
 * Translates between the labels of an axis and their names in UI tests. Both directions use
 * `#nameOf`, so a name obtained for an element also leads back to its label. Drilling takes a path
 * of group IDs instead, and passes the label it finds to the event manager.
 */
import { equals } from '../../kernel/keyUtils.ts';
import { Automation } from '../../plx/component/automation.ts';
import type { Id } from '../../plx/component/contract.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import type { Axis } from './axis.ts';
import { AxisObjPeer } from './axisObjPeer.ts';

/**
 * Finds the parts of an axis for UI tests: "title" for its title, and names such as "item[2][0]" for group labels, with
 * positions from the outermost group inward.
 */
export class AxisAutomation extends Automation<Axis> {
  override getDomElementForSubId(subId: string): Element | undefined {
    const found = this.component.__getPeers().find((peer) => this.#nameOf(peer) === subId);
    return found?.getTargetElem() ?? super.getDomElementForSubId(subId);
  }

  findPeerFromGroupId(path: readonly Id[]): AxisObjPeer | undefined {
    // Outer groups have a plain ID and nested ones a path: ['2026'] becomes '2026', while ['2026',
    // 'Won'] stays as it is.
    const id = path.length > 1 ? path : path[0];
    // Searches only labels with a tooltip or a group to drill into. For others the result is
    // undefined, which `processDrillEvent` ignores.
    return this.component.__getKeyboardObjects().find((peer) => equals(peer.getGroup(), id));
  }

  dispatchDrillEvent(path: readonly Id[]): void {
    this.component.getEventManager()?.processDrillEvent(this.findPeerFromGroupId(path));
  }

  protected override GetSubIdForDomElement(node: Displayable): string | undefined {
    const peer = this.component.getEventManager()?.GetLogicalObject(node);
    return peer instanceof AxisObjPeer ? this.#nameOf(peer) : undefined;
  }

  #nameOf(peer: AxisObjPeer): string | undefined {
    if (peer.getParams()?.type === 'title') return 'title';
    const positions = peer.getLabelledGroup()?.positions;
    return positions && `item${positions.map((position) => `[${position}]`).join('')}`;
  }
}
