/*
 * Finds a composite's nodes by sub-ID, and sub-IDs by node. A view model that has a method of the
 * same name answers first, and receives the default search as a callback that it can call with a
 * changed argument; otherwise the default search runs directly.
 */
import { BridgedElement } from '../elements/bridgedElement.ts';
import { getElementBridge } from '../elements/registry.ts';
import { CompositeBridge } from './compositeBridge.ts';
import { getNodeBySubId, getSubIdByNode, type SubIdLocator } from './subIds.ts';

/** View models can replace these methods. `callDefault` is the default implementation. */
interface SubIdMethods {
  getNodeBySubId?(locator: SubIdLocator, callDefault: (locator: SubIdLocator) => Node | null): Node | null;
  getSubIdByNode?(node: Node, callDefault: (node: Node) => SubIdLocator | null): SubIdLocator | null;
}

export class CompositeElement extends BridgedElement {
  getNodeBySubId(locator: SubIdLocator): Node | null {
    const callDefault = (given: SubIdLocator) => getNodeBySubId(this, given);
    const viewModel = viewModelOf(this);
    return viewModel?.getNodeBySubId ? viewModel.getNodeBySubId(locator, callDefault) : callDefault(locator);
  }

  getSubIdByNode(node: Node): SubIdLocator | null {
    const callDefault = (given: Node) => getSubIdByNode(this, given);
    const viewModel = viewModelOf(this);
    return viewModel?.getSubIdByNode ? viewModel.getSubIdByNode(node, callDefault) : callDefault(node);
  }
}

/**
 * Returns `undefined` until the bridge has created the view model, so earlier lookups use the
 * default search.
 */
function viewModelOf(element: Element): (object & SubIdMethods) | undefined {
  const bridge = getElementBridge(element);
  return bridge instanceof CompositeBridge ? bridge.viewModel : undefined;
}
