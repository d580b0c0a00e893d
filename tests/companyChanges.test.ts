/*
 * Publishes a changed application definition to a running server and checks that one page reload
 * makes the navigation menu and the home page follow it. The resource taken out must disappear
 * from both, while another entry stays in the menu.
 */
import { sampleSeed } from 'crm-server';
import { expect, test } from 'vitest';
import { runJourney } from './support/journey.ts';
import { acceptLicence, signIn, waitForGreeting } from './support/signIn.ts';

test('the menu and the home page follow a new definition without a second restart', () =>
  runJourney(async ({ page, server }) => {
    await page.goto('/');
    await acceptLicence(page);
    await signIn(page);
    await waitForGreeting(page);
    const menu = page.locator('#ask-corvane-navigation-pane-container');
    const home = page.locator('#home-page');
    await menu.getByText('Leads', { exact: true }).waitFor({ state: 'attached' });

    // The round trip through JSON makes a deep copy, so reassigning the nested arrays below leaves
    // the imported seed as it was.
    const definition = JSON.parse(JSON.stringify({ ...sampleSeed.app?.definition, applicationVersion: 'next' }));
    const isKept = (name: string) => name !== 'leads';
    definition.features = definition.features.filter(({ featureRestResource: name }: { featureRestResource: string }) =>
      isKept(name),
    );
    definition.typeLib.types = definition.typeLib.types.filter(({ type }: { type: { resourceName: string } }) =>
      isKept(type.resourceName),
    );
    server.publish({ ...sampleSeed.app, definition });
    await page.reload();
    await signIn(page);
    await waitForGreeting(page);
    await expect.poll(() => menu.getByText('Leads', { exact: true }).count(), { timeout: 20_000 }).toBe(0);
    // A count of 0 would also hold for an empty menu, so an entry that was kept has to be
    // attached, too.
    await menu.getByText('Accounts', { exact: true }).waitFor({ state: 'attached' });
    expect(await home.getByText('Leads').count()).toBe(0);
  }));
