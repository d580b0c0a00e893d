import { state, util } from 'vkcore';

/** Whether a search that finds nothing proves that there is nothing. A demonstration has all its records on the device. */
export const isEmptyConclusive = (): boolean => util.Utility.isOnline() || util.Utility.isInDemoMode();

/**
 * What a screen has to say of the records that it asked for, as things stand now. `isOfDevice`: nobody but the device can
 * have any.
 */
export const verdictOf = (findings: state.Findings = {}, isOfDevice = false): state.Verdict =>
  state.judge(findings, isOfDevice || isEmptyConclusive());

/** The type of the panel that stands in place of what could not be read. */
export const panelOfFailure = (): 'error' | 'erroroffline' =>
  verdictOf({ stage: 'failed' }) === 'unknown' ? 'erroroffline' : 'error';
