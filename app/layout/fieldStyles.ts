import type { StandIns } from './layoutField.ts';

/** How one style shows a field while its expression is true. */
export interface ConditionalStyle {
  readonly expression: string;
  /** The expression tells a span of time: within a day, the date is shown relative to now. */
  readonly expEval?: boolean;
  readonly labelClass?: string;
  readonly valueClass?: string;
  readonly iconClass?: string;
}

/** What the app knows better of a field than its layout. */
export interface FieldStyle extends StandIns {
  readonly displayType?: string;
  /** The attribute that holds the currency's code. */
  readonly currencyField?: string;
  /** The picker also takes what it does not offer. */
  readonly freeFormPicker?: boolean;
  /** Lists make groups of records by this field. */
  readonly bucketize?: boolean;
  readonly styles?: readonly ConditionalStyle[];
}

/** By object type and attribute path. */
const fieldStyles: Readonly<Record<string, Readonly<Record<string, FieldStyle>>>> = {
  appointments: { ActivityStartDate: { bucketize: true } },
  callReports: { ActivityStartDate: { bucketize: true } },
  leads: { CustomerPartyName: { freeFormPicker: true }, PrimaryContactPartyName: { freeFormPicker: true } },
  opportunities: { 'ChildRevenue.EffectiveDate': { displayType: 'monthDateYearLong', bucketize: true } },
  tasks: {
    DueDate: {
      displayType: 'dateRelative',
      styles: [
        { expression: '@DueDate - [$sysdate]', expEval: true },
        {
          expression: "@DueDate < [$sysdate] && @StatusCode != 'COMPLETE'",
          valueClass: 'vkm-past-due',
          iconClass: 'vkm-past-due',
        },
      ],
    },
  },
};

export function findFieldStyle(objectType: string, path: string): FieldStyle | undefined {
  return fieldStyles[objectType]?.[path];
}
