import { expect, test } from 'vitest';
import { travel } from './support/journey.ts';

test('the start page tells whether the CRM server answers', () =>
  travel(async ({ page, context, server }) => {
    await page.goto('/');
    expect(await page.title()).toBe('Corvane Sales');
    const says = (text: string) => page.getByRole('heading', { name: text }).waitFor();
    await says('Ready');

    await context.setOffline(true);
    await says('You are offline');

    const mend = server.fail({ on: 'GET /crmRestApi/resources/latest', status: 500, times: Number.POSITIVE_INFINITY });
    await context.setOffline(false);
    await says('No answer');
    mend();
    await page.getByRole('button', { name: 'Try again' }).click();
    await says('Ready');
  }));
