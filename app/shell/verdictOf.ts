import { state, util } from 'vkcore';

/**
 * What a screen has to say of the records that it asked for, as things stand now. `isOfDevice`: nobody but the device can
 * have any.
 */
export function verdictOf(findings: state.Findings = {}, isOfDevice = false): state.Verdict {
  // A demonstration has all its records on the device.
  return state.judge(findings, isOfDevice || util.Utility.isOnline() || util.Utility.isInDemoMode());
}
