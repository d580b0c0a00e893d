import { findIcon, type IconName } from '../icons/names.ts';

/** Icons of object types and child collections. The application definition can set another icon for an object type. */
const entities: Readonly<Record<string, IconName | undefined>> = {
  accounts: 'building',
  activities: 'calendar',
  Address: 'location_pin',
  appointments: 'calendar',
  assets: 'scan_barcode',
  Attachment: 'attach_file',
  callReports: 'call_outgoing',
  callsToLog: 'call_add',
  ChildRevenue: 'select_all',
  contacts: 'person',
  dataVisualizationConfigs: 'chart_bar',
  leads: 'person_add',
  Note: 'notes',
  opportunities: 'pipeline',
  partners: 'people',
  productGroups: 'select_all',
  products: 'select_all',
  resources: 'people',
  salesSuggestions: 'lightbulb',
  tasks: 'task',
  wrapUps: 'forum',
};

/** Icons of fields, and of the options of an action. */
const icons = {
  cancel: 'close',
  confirm: 'check',
  critical: 'warning_s',
  date: 'calendar',
  delete: 'trash',
  edit: 'edit',
  email: 'email',
  flag: 'flag',
  mobile: 'cell_phone',
  phone: 'phone',
  text: 'message',
} as const satisfies Readonly<Record<string, IconName>>;

/** Icons by the code of the activity type, in lower case. */
const activityTypes: Readonly<Record<string, IconName | undefined>> = {
  call: 'phone',
  demo: 'view',
  email: 'email',
  follow_up: 'flag',
  meeting: 'people',
  site_visit: 'building',
};

/** Icons by the code of the chart type, in lower case. */
const chartTypes: Readonly<Record<string, IconName | undefined>> = {
  crv_area: 'chart_line',
  crv_bar: 'chart_bar',
  crv_bubble: 'chart_line',
  crv_combo: 'chart_bar',
  crv_donut: 'chart_pie',
  crv_funnel: 'pipeline',
  crv_pie: 'chart_pie',
  crv_scatter: 'chart_line',
};

export const iconMapping = {
  appointments: { ActivityTypeCode: activityTypes },
  aroundMe: 'location_pin',
  dataVisualizationConfigs: { ChartType: chartTypes },
  entities,
  home: 'home',
  icons,
  otherAction: 'chevron_right',
  otherEntity: 'card_sd',
  salesSuggestions: 'lightbulb',
  settings: 'settings',
} as const;

/** Returns the icon of an object type. `ownIcon` is the one that the company has chosen, if any. */
export const findTypeIcon = (objectType: string, ownIcon?: string): IconName =>
  findIcon(ownIcon) ?? entities[objectType] ?? iconMapping.otherEntity;
