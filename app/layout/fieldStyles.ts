import type { FieldReplacements } from './layoutField.ts';

/** Style of a field while an expression is true. */
export interface ConditionalStyle {
  readonly expression: string;
  /**
   * True if the expression returns the time from now to the field's date, in milliseconds. If that's more than a day,
   * the date isn't shown relative to now.
   */
  readonly expEval?: boolean;
  readonly labelClass?: string;
  readonly valueClass?: string;
  readonly iconClass?: string;
}

/** Settings of a field that are built into the app, and take precedence over its layout. */
export interface FieldStyle extends FieldReplacements {
  readonly displayType?: string;
  /** Attribute with the currency code. Empty if the amount is in the company's currency. */
  readonly currencyField?: string;
  /** True if users can also enter values that the picker doesn't offer. */
  readonly freeFormPicker?: boolean;
  /** True if the date is hardly ever in the future, or an expression that is true for such records. */
  readonly pastWhen?: true | string;
  /** True if the date is never in the past, or an expression that is true for such records. */
  readonly plannedWhen?: true | string;
  /** For the end of an appointment: the attribute with its start. */
  readonly startField?: string;
  /** True if lists group their records by this field. */
  readonly bucketize?: boolean;
  readonly styles?: readonly ConditionalStyle[];
}

/** Styles by object type and attribute path. */
const fieldStyles: Readonly<Record<string, Readonly<Record<string, FieldStyle>>>> = {
  accounts: {
    // Stored as a time, because its day depends on the user's time zone.
    LastContactDate: { displayType: 'date' },
    // The server adds up the amounts in the company's currency, whatever the account's own currency is.
    SumOfOpenOpportunitiesRevenue: { currencyField: '' },
  },
  appointments: { ActivityStartDate: { bucketize: true }, ActivityEndDate: { startField: 'ActivityStartDate' } },
  assets: { InstalledDate: { pastWhen: true }, NextServiceDate: { plannedWhen: true } },
  callReports: {
    ActivityStartDate: { bucketize: true, pastWhen: true },
    ActivityEndDate: { pastWhen: true, startField: 'ActivityStartDate' },
  },
  conversationMessages: { SentDate: { pastWhen: true } },
  interactions: { StartTime: { pastWhen: true } },
  leads: {
    CustomerPartyName: { freeFormPicker: true },
    PrimaryContactPartyName: { freeFormPicker: true },
    QualifiedDate: { pastWhen: true },
  },
  opportunities: {
    EffectiveDate: {
      pastWhen: "@StatusCode != 'OPEN'",
      plannedWhen: "@StatusCode == 'OPEN'",
      styles: [
        {
          expression: "@EffectiveDate < [$sysdate] && @StatusCode == 'OPEN'",
          valueClass: 'vkm-past-due',
          iconClass: 'vkm-past-due',
        },
      ],
    },
    'ChildRevenue.EffectiveDate': {
      displayType: 'monthDateYearLong',
      bucketize: true,
      plannedWhen: "@StatusCode == 'OPEN'",
    },
  },
  tasks: {
    DueDate: {
      displayType: 'dateRelative',
      plannedWhen: "@StatusCode != 'COMPLETE' && @StatusCode != 'CANCELED'",
      styles: [
        { expression: '@DueDate - [$sysdate]', expEval: true },
        {
          expression: "@DueDate < [$sysdate] && @StatusCode != 'COMPLETE' && @StatusCode != 'CANCELED'",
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
