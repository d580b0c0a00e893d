import { BridgedElement } from '../elements/bridgedElement.ts';
import { canRelocateNode } from '../elements/slotGuard.ts';

/** What all elements have that a virtual-DOM component fills. Each tag has a class of its own below this one. */
export class ElementVComponent extends BridgedElement {
  /** The way in which the renderer of a tree around the element moves nodes. */
  override moveBefore(node: Element | CharacterData, before: Node | null): void {
    if (canRelocateNode(this, node)) super.moveBefore(node, before);
  }
}
