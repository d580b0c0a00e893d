import { state, util } from 'vkcore';

/**
 * Whether an empty result proves that there are no records. `isFromDevice` is true if only the device was asked. In demo
 * mode, all records are there.
 */
export const isEmptyConclusive = (isFromDevice = false): boolean =>
  util.Utility.isInDemoMode() || (util.Utility.isOnline() && !isFromDevice);

/**
 * Returns how a screen should present the result of its request, for example as "empty" or "unknown". `isLocalOnly` is
 * true if only the device can have such records.
 */
export const verdictOf = (findings: state.Findings = {}, isLocalOnly = false): state.Verdict =>
  state.getVerdict(findings, isLocalOnly || isEmptyConclusive());

/** Returns the type of the panel that replaces data which couldn't be read. */
export const getFailurePanelType = (): 'error' | 'erroroffline' =>
  verdictOf({ stage: 'failed' }) === 'unknown' ? 'erroroffline' : 'error';
