export { eatEvent } from './eventSink.ts';
export {
  addToAncestorLayer,
  applyEvents,
  findOpenPopups,
  getDefaultLayer,
  getEvents,
  getFirstAncestorLayer,
  getOpenPopupCount,
  getOpenPopupLayer,
  hasPopupsOpen,
  removeFromAncestorLayer,
} from './layers.ts';
export { applyModality, hasModalDialogOpen } from './modality.ts';
export { compareStackingContexts, isAboveTopModalLayer } from './stacking.ts';
export { getStatus, STATUS, setStatus } from './status.ts';
export { postOrderVisit, preOrderVisit, VISIT_RESULT } from './visit.ts';
