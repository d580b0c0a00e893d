export {
  AllKeySetImpl,
  ExpandAllKeySet,
  ExpandedKeySet,
  type KeySet,
  KeySetImpl,
  KeySetUtils,
} from '../providers/keys/keySet.ts';
