import type { bot } from 'vkcore';

/** Tells the core which of the company's records the assistant's terms refer to. */
export const BotEntityMappingProvider: bot.BotResourceEntityMappingProvider = {
  async getBotResourceEntityMapping() {
    return (await import('./botEntityMap.ts')).botResourceEntityMapping;
  },
};
