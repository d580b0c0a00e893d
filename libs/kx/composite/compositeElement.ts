import { BridgedElement } from '../elements/bridgedElement.ts';
import { getElementBridge } from '../elements/registry.ts';
import { CompositeBridge } from './compositeBridge.ts';
import { getNodeBySubId, getSubIdByNode, type SubIdLocator } from './subIds.ts';

/** View models can replace these methods. They get the default implementation as `usual`. */
interface Locating {
  getNodeBySubId?(locator: SubIdLocator, usual: (locator: SubIdLocator) => Node | null): Node | null;
  getSubIdByNode?(node: Node, usual: (node: Node) => SubIdLocator | null): SubIdLocator | null;
}

export class CompositeElement extends BridgedElement {
  getNodeBySubId(locator: SubIdLocator): Node | null {
    const usual = (given: SubIdLocator) => getNodeBySubId(this, given);
    const viewModel = viewModelOf(this);
    return viewModel?.getNodeBySubId ? viewModel.getNodeBySubId(locator, usual) : usual(locator);
  }

  getSubIdByNode(node: Node): SubIdLocator | null {
    const usual = (given: Node) => getSubIdByNode(this, given);
    const viewModel = viewModelOf(this);
    return viewModel?.getSubIdByNode ? viewModel.getSubIdByNode(node, usual) : usual(node);
  }
}

function viewModelOf(element: Element): (object & Locating) | undefined {
  const bridge = getElementBridge(element);
  return bridge instanceof CompositeBridge ? bridge.viewModel : undefined;
}
