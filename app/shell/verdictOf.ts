import { state, util } from 'vkcore';

/** Whether an empty result proves that there are no records. In demo mode, all records are on the device. */
export const isEmptyConclusive = (): boolean => util.Utility.isOnline() || util.Utility.isInDemoMode();

/**
 * Returns how a screen should present the result of its request, for example as "empty" or "unknown". `isOfDevice` is
 * true if only the device can have such records.
 */
export const verdictOf = (findings: state.Findings = {}, isOfDevice = false): state.Verdict =>
  state.judge(findings, isOfDevice || isEmptyConclusive());

/** Returns the type of the panel that replaces data which couldn't be read. */
export const panelOfFailure = (): 'error' | 'erroroffline' =>
  verdictOf({ stage: 'failed' }) === 'unknown' ? 'erroroffline' : 'error';
