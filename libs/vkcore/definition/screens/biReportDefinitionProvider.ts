/*
 * Selects report layouts by reading the codes of the user's roles and territory, then keeping the
 * active layouts whose two lists both admit the user. The report configurations come from the
 * first layout left, so the order in the definition decides.
 */
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { BIReportLayout } from '../applicationDefinition.ts';
import { getUserCodes } from '../user/userSettingsProvider.ts';
import { isActive, isAssigned, readDefinitionMember } from './layouts.ts';

/** Finds the reports that the application definition assigns to the user. */
export class BIReportDefinitionProvider {
  static getInstance(): BIReportDefinitionProvider {
    return Runtime.current.get(BIReportDefinitionProvider);
  }

  getBIReportLayouts(): Promise<readonly BIReportLayout[] | undefined> {
    return readDefinitionMember(({ biReports }) => biReports?.layouts);
  }

  async getActiveBIReportLayouts(): Promise<readonly BIReportLayout[] | undefined> {
    const roles = await this.getUserRoles();
    // Without roles, the search ends before the layouts are read. Even a layout that is assigned
    // to nobody in particular doesn't apply then.
    if (!roles) {
      VKCoreLogger.getLogger().info('Could not resolve user roles');
      return undefined;
    }
    const [regions, layouts] = await Promise.all([this.getUserRegion(), this.getBIReportLayouts()]);
    // Missing regions don't end the search, but rule out layouts that name a region. Without a
    // territory, a layout for "DE" is dropped, while one with an empty or missing list stays.
    return layouts?.filter(
      (layout) =>
        isActive(layout) &&
        this.checkRoleRegionPermission(layout.assignedRoles, roles) &&
        this.checkRoleRegionPermission(layout.assignedRegion, regions),
    );
  }

  /** Uses the first layout that applies. */
  async getActiveLayoutBIReportConfigs(): Promise<readonly unknown[] | undefined> {
    return (await this.getActiveBIReportLayouts())?.[0]?.reportConfigs;
  }

  checkRoleRegionPermission(list: readonly string[] | undefined, userCodes: readonly string[] | undefined): boolean {
    return isAssigned(list, userCodes);
  }

  getUserRoles(): Promise<readonly string[] | undefined> {
    return getUserCodes('UserRoles');
  }

  getUserRegion(): Promise<readonly string[] | undefined> {
    return getUserCodes('Territory');
  }
}
