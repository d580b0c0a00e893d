import { state, util } from 'vkcore';

/** Whether an empty result proves that there are no records. In demo mode, all records are on the device. */
export const isEmptyConclusive = (): boolean => util.Utility.isOnline() || util.Utility.isInDemoMode();

/**
 * Returns the current verdict on the records that a screen has requested. `isOfDevice` is true if only the device can
 * have any.
 */
export const verdictOf = (findings: state.Findings = {}, isOfDevice = false): state.Verdict =>
  state.judge(findings, isOfDevice || isEmptyConclusive());

/** Returns the type of the panel that replaces data which couldn't be read. */
export const panelOfFailure = (): 'error' | 'erroroffline' =>
  verdictOf({ stage: 'failed' }) === 'unknown' ? 'erroroffline' : 'error';
