import type { services } from 'vkcore';

/** Gives the core the definition that is packaged with the app. It loads when it is first needed. */
export const DefaultAppDefinitionProvider: services.DefaultAppDefinitionProvider = {
  async getDefaultAppDefinition() {
    const { applicationDefinition } = await import('definition');
    return applicationDefinition();
  },
};
