import { util } from 'vkcore';

/** Whether the company has chosen the plain variant of what is packaged. Servers know it by two names. */
export async function isVariantChosen(): Promise<boolean> {
  return /^(vkp|wso)$/i.test((await util.Utility.getVKMUseInternalConfig()) ?? '');
}
