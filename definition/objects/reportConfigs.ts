import { choice, code, key, text } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { objectType, where } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';

/** How each report is drawn, and where its figures come from. */
export const reportConfigs = objectType(
  resource('dataVisualizationConfigs', {
    labels: ['Report', 'Reports'],
    key: 'ReportConfigId',
    alternateKey: 'ReportConfigNumber',
    attributes: {
      ReportConfigId: key('Id'),
      /** What the definition and the home page call it. */
      ReportConfigNumber: text('Number'),
      ReportConfigName: text('Name'),
      ChartType: choice('Chart', 'CHART_TYPE'),
      /** JSON: the column for each role in the chart. */
      ChartConfigData: code('Chart settings'),
      /** "CRV_SAVED_SEARCH", else the report service has the figures. */
      DatasourceType: code('Kind of source'),
      /** The id of the saved search, or the path of the report. */
      DatasourceIdentifier: code('Source'),
    },
    isWritable: false,
  }),
  {
    id: 'ReportConfig',
    icon: 'chart_bar',
    display: ['ReportConfigName'],
    queries: { default: [where('ReportConfigNumber', 'in')] },
    orders: ['ReportConfigNumber'],
    card: { style: cardStyles.plain, places: { primaryItem: 'ChartType', secondaryItem: 'ReportConfigName' } },
    alsoInLists: ['ChartConfigData', 'DatasourceType', 'DatasourceIdentifier'],
  },
);
