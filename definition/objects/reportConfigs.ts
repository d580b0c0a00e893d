import { choice, code, key, text } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { objectType, where } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';

/** Chart and data source of each report. */
export const reportConfigs = objectType(
  resource('dataVisualizationConfigs', {
    labels: ['Report', 'Reports'],
    key: 'ReportConfigId',
    alternateKey: 'ReportConfigNumber',
    attributes: {
      ReportConfigId: key('Id'),
      /** The application definition and the home page refer to the report by this number. */
      ReportConfigNumber: text('Number'),
      ReportConfigName: text('Name'),
      ChartType: choice('Chart', 'CHART_TYPE'),
      /** JSON with the column for each role in the chart. */
      ChartConfigData: code('Chart settings'),
      /** "CRV_SAVED_SEARCH". For other values, the report service provides the data. */
      DatasourceType: code('Kind of source'),
      /** ID of the saved search, or path of the report. */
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
