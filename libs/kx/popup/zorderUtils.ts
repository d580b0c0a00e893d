/*
 * Gathers the functions for popup layers in one module, and provides three of them to the widget
 * automation code.
 */
import { openPopups } from '../widget/automation.ts';
import { findOpenPopups, getOpenPopupCount } from './layers.ts';
import { compareStackingContexts } from './stacking.ts';

export { eatEvent } from './eventSink.ts';
export {
  addToAncestorLayer,
  applyEvents,
  getDefaultLayer,
  getEvents,
  getFirstAncestorLayer,
  getOpenPopupLayer,
  hasPopupsOpen,
  removeFromAncestorLayer,
} from './layers.ts';
export { applyModality, hasModalDialogOpen } from './modality.ts';
export { isAboveTopModalLayer } from './stacking.ts';
export { getStatus, STATUS, setStatus } from './status.ts';
export { postOrderVisit, preOrderVisit, VISIT_RESULT } from './visit.ts';
/**
 * Imported first and then exported, because `export … from` would create no local names for the
 * call below.
 */
export { compareStackingContexts, findOpenPopups, getOpenPopupCount };

openPopups.provide({ getOpenPopupCount, findOpenPopups, compareStackingContexts });
