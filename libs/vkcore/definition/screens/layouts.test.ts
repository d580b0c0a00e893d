/*
 * Checks which layouts apply to users with different roles and territories. The same layouts serve
 * as home pages and as reports, so each case shows that regions restrict reports but not home
 * pages.
 */
import { beforeEach, expect, test } from 'vitest';
import { sampleDefinition, useCore } from '../server.testing.ts';
import { UserSettingsProvider } from '../user/userSettingsProvider.ts';
import { BIReportDefinitionProvider } from './biReportDefinitionProvider.ts';
import { HomePageDefinitionProvider } from './homePageDefinitionProvider.ts';

const layouts = [
  { id: 'off', active: false },
  { id: 'others', active: true, assignedRoles: ['MANAGER'] },
  { id: 'own', active: true, assignedRoles: ['MANAGER', 'REP'], cards: [{ resource: 'deals' }] },
  { id: 'all', active: true, assignedRoles: [], cards: [{ resource: 'visits' }] },
  { id: 'region', active: true, assignedRegion: ['DE'], reportConfigs: [1] },
];

const core = useCore();

// `useCore` has to be called before this hook is registered, since its own hook creates the phone
// whose answers change here.
beforeEach(() => {
  const definition = { ...sampleDefinition('new'), homePageCards: { layouts }, biReports: { layouts } };
  core.phone.answers.definitions = { data: definition };
});

const ids = (found: readonly object[] | undefined) => found?.map((layout) => 'id' in layout && layout.id);

// In the second case, the missing territory removes "region" from the reports only. In the third,
// "SUPER_REP" and "DEN" contain "REP" and "DE" but don't match them, since codes are compared as a
// whole. "all" then comes first, which changes the card to "visits".
test.each([
  [{ UserRoles: 'REP', Territory: 'DE,AT' }, ['own', 'all', 'region'], ['own', 'all', 'region'], 'deals'],
  [{ UserRoles: 'REP' }, ['own', 'all', 'region'], ['own', 'all'], 'deals'],
  [{ UserRoles: 'SUPER_REP', Territory: 'DEN' }, ['all', 'region'], ['all'], 'visits'],
  [{}, undefined, undefined, undefined],
])('finds the home pages, reports and cards for a user with %j', async (settings, home, reports, card) => {
  UserSettingsProvider.getInstance().setUserSettings({ UserName: 'Kim', ...settings });
  const pages = HomePageDefinitionProvider.getInstance();
  expect(ids(await pages.getActiveHomePageLayouts())).toEqual(home);
  expect(ids(await BIReportDefinitionProvider.getInstance().getActiveBIReportLayouts())).toEqual(reports);
  expect((await pages.getHomePageCards())?.[0]?.resource).toBe(card);
});
