export {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getActionableElementsInNode,
  getFocusableElementsInNode,
  isActionableElement,
} from '../kernel/dom/keyboardFocus.ts';
export { getLogicalChildPopup } from '../kernel/dom/logicalTree.ts';
