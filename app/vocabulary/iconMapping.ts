import type { IconName } from '../icons/names.ts';

/** Icons of object types and child collections. A feature of the application definition may have one of its own. */
const entities: Readonly<Record<string, IconName | undefined>> = {
  accounts: 'building',
  activities: 'calendar',
  Address: 'location_pin',
  appointments: 'calendar',
  assets: 'scan_barcode',
  Attachment: 'attach_file',
  callReports: 'call_outgoing',
  callsToLog: 'call_add',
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

/** What fields and the choices of an action say by an icon. */
const icons = {
  cancel: 'close',
  confirm: 'check',
  critical: 'warning_s',
  date: 'calendar',
  email: 'email',
  flag: 'flag',
  mobile: 'cell_phone',
  phone: 'phone',
  text: 'message',
} as const satisfies Readonly<Record<string, IconName>>;

/** Which icon stands for what. */
export const iconMapping = {
  aroundMe: 'location_pin',
  entities,
  home: 'home',
  icons,
  salesSuggestions: 'lightbulb',
  settings: 'settings',
} as const;
