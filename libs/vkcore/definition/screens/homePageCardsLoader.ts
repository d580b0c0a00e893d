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

  /** Lets the store fetch the records of each card, or of those of one object type. */
  async getHomePageCards(key: string, resource?: string): Promise<void> {
    try {
      for (const setting of (await AppSettingsProvider.getInstance().getHomePageSettings()) ?? []) {
        if (resource && setting.resource !== resource) continue;
        const query = { name: [setting.queryName] };
        const request = { objectName: setting.resource, query, useElastic: true } as const;
        store.dispatch(fetchHomePageCard.current(key, request, setting));
      }
    } catch (error) {
      VKCoreLogger.getLogger().error('The cards of the home page could not be fetched: ', error);
    }
  }

  /** The cards that apply to the user, else those of the app settings. Undefined after a failure. */
  async getHomeQueries(): Promise<readonly HomePageCardSetting[] | undefined> {
    try {
      const cards = await HomePageDefinitionProvider.getInstance().getHomePageCards();
      return cards ?? (await AppSettingsProvider.getInstance().getHomePageSettings());
    } catch (error) {
      VKCoreLogger.getLogger().error('The queries of the home page could not be read: ', error);
      return undefined;
    }
  }
}
