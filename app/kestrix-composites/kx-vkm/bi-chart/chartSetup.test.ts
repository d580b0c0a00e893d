import { expect, test } from 'vitest';
import { setUpChart } from './chartSetup.ts';

const withUserSettings = (effects: object) => ({
  BiReportUserPref: { items: [{ VisualEffects: JSON.stringify(effects) }] },
});
const verticalAndStacked = { orientation: { paramValue: 'vertical' }, stacked: { paramValue: 'on' } };

test.each([
  ['CRV_BAR', {}, {}, { orientation: 'horizontal', stacked: 'off' }],
  ['CRV_BAR', verticalAndStacked, {}, { orientation: 'vertical', stacked: 'on' }],
  ['CRV_BAR', verticalAndStacked, withUserSettings({}), { orientation: 'horizontal', stacked: 'off' }],
  [
    'CRV_BAR',
    verticalAndStacked,
    { BiReportUserPref: { items: [{ VisualEffects: '{' }] } },
    { orientation: 'vertical' },
  ],
  ['CRV_FUNNEL', {}, {}, { orientation: 'vertical' }],
  ['CRV_DONUT', { innerRadius: { paramValue: '0.3' } }, {}, { innerRadius: 0.3 }],
])('%s with %j uses the user’s settings, or otherwise the company’s', (ChartType, config, preference, effects) => {
  const values = { ChartType, ChartConfigData: JSON.stringify(config), ...preference };
  expect(setUpChart(values, undefined)?.effects).toMatchObject(effects);
});
