export { Collapsible, type CollapsibleOptions } from '../controls/collapsible/collapsible.ts';
