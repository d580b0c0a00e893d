export { KX_POPUP, KX_SLOT_REMOVE, patchPopupParent, patchSlotParent } from '../binding/vdomPatch.ts';
