/** Styles that determine how a section's fields are arranged. All other styles are cards with fields in slots. */
export const templateCodes = {
  oneColumn: 'mstyle103',
  form: 'mstyle104',
  addressForm: 'mstyle106',
  search: 'mstyle109',
  choices: 'mstyle113',
  twoColumns: 'mstyle115',
  summary: 'mstyle116',
  recurrence: 'mstyle122',
  companyNews: 'mstyle124',
  reports: 'mstyle132',
  proposal: 'mstyle133',
  suggestion: 'mstyle136',
  activityStream: 'mstyle173',
} as const;

const forms: ReadonlySet<string | undefined> = new Set([
  templateCodes.form,
  templateCodes.addressForm,
  templateCodes.recurrence,
]);

const readOnlyLists: ReadonlySet<string | undefined> = new Set([
  templateCodes.oneColumn,
  templateCodes.twoColumns,
  templateCodes.summary,
  templateCodes.choices,
  templateCodes.proposal,
]);

export const isForm = (template: string | undefined) => forms.has(template);
/** Whether the fields are shown one below the other. */
export const isCollection = (template: string | undefined) => forms.has(template) || readOnlyLists.has(template);
