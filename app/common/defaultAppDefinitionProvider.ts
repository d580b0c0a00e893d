import { log, type services } from 'vkcore';
import { isVariantChosen } from './variant.ts';

/** Gives the core the application definition that is packaged with the app. It's loaded on first use. */
export const DefaultAppDefinitionProvider: services.DefaultAppDefinitionProvider = {
  async getDefaultAppDefinition() {
    const logger = log.VKCoreLogger.getLogger();
    const isVariant = await isVariantChosen();
    const { applicationDefinition, variantDefinition } = await import('./packagedDefinition.ts');
    logger.info(`In DefaultAppDefProvider using the ${isVariant ? 'VKP' : 'default'} config`);
    return isVariant ? variantDefinition() : applicationDefinition();
  },
};
