import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { store } from '../../state/store.ts';
import type { HomePageCardSetting } from '../appSettings.ts';
import { AppSettingsProvider } from '../appSettingsProvider.ts';
import { fetchHomePageCard } from '../hooks.ts';
import { HomePageDefinitionProvider } from './homePageDefinitionProvider.ts';

export class HomePageCardsLoader {
  static getInstance(): HomePageCardsLoader {
    return Runtime.current.get(HomePageCardsLoader);
  }

  /**
   * Fetches the records of each card into the state, and returns nothing. With `resource`, only for cards of that type.
   */
  async getHomePageCards(key: string, resource?: string): Promise<void> {
    try {
      for (const setting of (await AppSettingsProvider.getInstance().getHomePageSettings()) ?? []) {
        if (resource && setting.resource !== resource) continue;
        const query = { name: [setting.queryName] };
        const request = { objectName: setting.resource, query, useElastic: true } as const;
        store.dispatch(fetchHomePageCard.current(key, request, setting));
      }
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to fetch the home page cards: ', error);
    }
  }

  /** Returns the user's cards, or those of the app settings if there are none. Undefined on failure. */
  async getHomeQueries(): Promise<readonly HomePageCardSetting[] | undefined> {
    try {
      const cards = await HomePageDefinitionProvider.getInstance().getHomePageCards();
      return cards ?? (await AppSettingsProvider.getInstance().getHomePageSettings());
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to read the queries of the home page: ', error);
      return undefined;
    }
  }
}
