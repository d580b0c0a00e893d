/*
 * Chooses the home page cards by reading the codes of the user's roles, filtering the layouts with
 * them and taking the cards of the first layout left. If this gives undefined,
 * `HomePageCardsLoader` uses the cards of the app settings instead.
 */
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { HomePageLayout } from '../applicationDefinition.ts';
import type { HomePageCardSetting } from '../appSettings.ts';
import { getUserCodes } from '../user/userSettingsProvider.ts';
import { hasIntersection, isActive, isAssigned, readDefinitionMember } from './layouts.ts';

/** Finds the home page that the application definition assigns to the user. */
export class HomePageDefinitionProvider {
  static getInstance(): HomePageDefinitionProvider {
    return Runtime.current.get(HomePageDefinitionProvider);
  }

  getHomePageLayouts(): Promise<readonly HomePageLayout[] | undefined> {
    return readDefinitionMember(({ homePageCards }) => homePageCards?.layouts);
  }

  async getActiveHomePageLayouts(): Promise<readonly HomePageLayout[] | undefined> {
    const roles = await this.getUserRoles();
    // Unknown roles give undefined, even if some layouts are open to all roles. An empty list
    // means that the roles are known, but no layout applies.
    if (!roles) {
      VKCoreLogger.getLogger().info("Could't resolve user roles");
      return undefined;
    }
    const layouts = await this.getHomePageLayouts();
    return layouts?.filter((layout) => isActive(layout) && isAssigned(layout.assignedRoles, roles));
  }

  /** Uses the first layout that applies. */
  async getHomePageCards(): Promise<readonly HomePageCardSetting[] | undefined> {
    // If the first layout has no cards, the result is undefined, and later layouts aren't tried.
    return (await this.getActiveHomePageLayouts())?.[0]?.cards;
  }

  getUserRoles(): Promise<readonly string[] | undefined> {
    return getUserCodes('UserRoles');
  }

  hasIntersection(a: readonly string[] | undefined, b: readonly string[] | undefined): boolean {
    return hasIntersection(a, b);
  }
}
