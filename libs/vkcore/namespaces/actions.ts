export {
  appDefStatusUpdate,
  appSettingsStatusUpdate,
  demoModeStateUpdate,
  networkStateUpdate,
  resetObjectState,
  serverReachableStateUpdate,
} from '../state/actions/common.ts';
export {
  traversalEntityError,
  traversalEntityLoading,
  traversalEntitySuccess,
} from '../state/actions/traversal.ts';
