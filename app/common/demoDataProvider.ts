/*
 * Answers each question of the core by calling the function for it in the demo module. The module
 * is imported at the first call, and later imports return the same one.
 */
import type { offline } from 'vkcore';

const load = async () => (await import('./demoData.ts')).demoAnswers;

/** Gives a demonstration all data that would otherwise come from a server. */
export const DemoDataProvider: offline.DemoDataProvider = {
  getDefaultAppDefinition: async () => (await load()).definition(),
  getAppSettings: async () => (await load()).appSettings(),
  getDescribes: async () => (await load()).describes(),
  getSavedSearch: async () => (await load()).savedSearch(),
  getUserSettings: async () => (await load()).userSettings(),
  getUserAccess: async () => (await load()).userAccess(),
  // The packaged preferences are a plain object, but a Map has to be returned here.
  getUserPreferences: async () => new Map(Object.entries((await load()).userPreferences())),
  getData: async () => (await load()).data(),
  getLovs: async () => (await load()).lovs(),
};
