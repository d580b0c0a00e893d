import type { services } from 'vkcore';
import type { ActionContext } from './contextualAction.ts';
import type { FormFieldProps } from './layoutField.ts';

type Feature = Awaited<ReturnType<services.FeatureDefinitionProvider['getAllActiveFeatures']>>[number];
type Action = NonNullable<Awaited<ReturnType<services.ActionDefinitionProvider['getAllActions']>>>[number];

/** Views that layouts can describe. Scripts from the server use the same values. */
export const ViewTypes = {
  LIST: 'Mobile.List',
  DETAIL: 'Mobile.Detail',
  EDIT: 'Mobile.Edit',
  PICKER: 'Mobile.Picker',
  SEARCH: 'Mobile.Search',
  HOME: 'Mobile.Home',
} as const;

export type ViewType = (typeof ViewTypes)[keyof typeof ViewTypes];

/** Field as defined in a layout. */
export interface FieldDefinition {
  readonly name: string;
  readonly selectedDisplayType?: string;
  readonly showLabel?: boolean;
  readonly hidden?: boolean;
  /** May be an expression. */
  readonly rendered?: boolean | string;
  readonly groupName?: string;
  readonly props?: FormFieldProps;
  readonly hasScripts?: boolean;
  /** Slot of the card, such as "primaryItem". */
  readonly itemType?: string;
  // The following properties are only used by counters and search results.
  readonly id?: string;
  readonly importance?: string;
  readonly aggregationType?: string;
  readonly childName?: string;
  readonly targetEntity?: string;
  readonly restResourceName?: string;
}

export interface SectionProps {
  /** Code of the style: "mstyle" and three digits. */
  readonly template?: string;
  /** Child collection that the section shows. */
  readonly childName?: string;
  /** "M2M" if the items of the child collection connect the record with others. */
  readonly relationship?: string;
  /** True if users edit the child collection in the form of its parent record. */
  readonly isInline?: boolean;
  readonly rendered?: boolean;
  /** Set if the section shows company news. */
  readonly lumafact?: unknown;
  readonly name?: string;
  /** Type of the records that the section shows. */
  readonly targetEntity?: string;
  /** Title of related records, if it differs from the label of their type. */
  readonly label?: string;
  /** Set if the section shows counters. */
  readonly aggregation?: unknown;
  readonly fieldMapping?: FormFieldProps['fieldMapping'];
  /** True if a tap on a card opens nothing. May be an expression. */
  readonly disableDrilldown?: boolean | string;
}

export interface SectionDefinition {
  readonly id?: string;
  readonly props?: SectionProps;
  readonly fields?: readonly FieldDefinition[];
  readonly reportConfigs?: readonly unknown[];
  readonly rendered?: boolean | string;
}

export interface LayoutAction {
  readonly id: string;
  /** Expression that must be true for a record to offer the action. */
  readonly rendered?: string;
}

/** Layout of one view, for users with certain roles and regions, and for records that match an expression. */
export interface LayoutDefinition {
  readonly id?: string;
  readonly active?: unknown;
  readonly assignedRoles?: readonly string[];
  readonly assignedRegions?: readonly string[];
  readonly expression?: string;
  readonly fieldSets?: readonly SectionDefinition[];
  readonly contextualActions?: readonly LayoutAction[];
}

export interface ViewDefinition {
  readonly type: string;
  readonly layouts: readonly LayoutDefinition[];
}

/** Layouts of an object type and of its child collections. */
export interface FeatureLayouts {
  readonly icon?: string | undefined;
  readonly views: readonly ViewDefinition[];
  readonly children: ReadonlyMap<string, readonly ViewDefinition[]>;
}

export interface ActionDefinition extends Omit<Action, 'context'> {
  readonly context?: ActionContext;
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

const isView = (value: unknown): value is ViewDefinition =>
  isObject(value) && 'type' in value && 'layouts' in value && Array.isArray(value.layouts);

const isChild = (value: unknown): value is { readonly name: string; readonly views?: readonly unknown[] } =>
  isObject(value) && 'name' in value && typeof value.name === 'string';

const isActionDefinition = (action: Action): action is ActionDefinition =>
  action.context === undefined || isObject(action.context);

export function readFeature({ icon, views = [], children = [] }: Feature): FeatureLayouts {
  return {
    icon,
    views: views.filter(isView),
    children: new Map(children.filter(isChild).map((child) => [child.name, (child.views ?? []).filter(isView)])),
  };
}

export function readActions(actions: readonly Action[] = []): readonly ActionDefinition[] {
  return actions.filter(isActionDefinition);
}
