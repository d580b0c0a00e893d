import { log, Runtime } from 'vkcore';

/** The address comes from the server, and others could run scripts or read files. */
const knownSchemes = /^(https?|mailto|tel|sms|vkm):/i;

/** Outside the app. Never rejects. */
export async function openWebLink(link: string): Promise<void> {
  try {
    if (!knownSchemes.test(link)) throw new Error('Its scheme is not known');
    await Runtime.current.platform.links.openExternal(link);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('A web link of the menu was not opened: ', error);
  }
}
