/** Generic access to components, available as `Components` in the namespace. */
export {
  __GetWidgetConstructor,
  callComponentMethod,
  getComponentOption,
  getNodeBySubId,
  getSubIdByNode,
  getWidgetConstructor,
  isComponentInitialized,
  setComponentOption,
  type WidgetCall,
} from './componentAccess.ts';
export { getComponentElementByNode } from './componentOwner.ts';
export {
  __getDefaultOptions,
  createDynamicPropertyGetter,
  getDefaultOptions,
  setDefaultOptions,
} from './defaultOptions.ts';
export { containerAttribute as _KX_CONTAINER_ATTR } from './propertyContext.ts';
export {
  markPendingSubtreeHidden,
  subtreeAttached,
  subtreeDetached,
  subtreeHidden,
  subtreeShown,
  unmarkPendingSubtreeHidden,
} from './subtrees.ts';
