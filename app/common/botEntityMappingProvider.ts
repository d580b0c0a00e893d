import type { bot } from 'vkcore';

/** Tells the core what the assistant's words mean for this company's records. */
export const BotEntityMappingProvider: bot.BotResourceEntityMappingProvider = {
  async getBotResourceEntityMapping() {
    return (await import('./botEntityMap.ts')).botResourceEntityMapping;
  },
};
