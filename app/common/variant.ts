import { util } from 'vkcore';

/** Whether the company has chosen the plain variant of the packaged content. Servers use two names for it. */
export async function isVariantChosen(): Promise<boolean> {
  return /^(vkp|wso)$/i.test((await util.Utility.getVKMUseInternalConfig()) ?? '');
}
