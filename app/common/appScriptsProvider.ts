import { log, type scripting } from 'vkcore';
import { isVariantChosen } from './variant.ts';

/** Gives the core the scripts that are packaged with the app. They are loaded on first use. */
export const AppScriptsProvider: scripting.AppScriptsProvider = {
  async getAppScripts() {
    const logger = log.VKCoreLogger.getLogger();
    const isVariant = await isVariantChosen();
    const { standardScripts, variantScripts } = await import('./appScripts.ts');
    logger.info(`In AppScriptsProvider using the ${isVariant ? 'VKP' : 'default'} scripts`);
    return isVariant ? variantScripts() : standardScripts();
  },
};
