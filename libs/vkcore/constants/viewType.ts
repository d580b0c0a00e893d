/** Kinds of layouts in an application definition. */
export const ViewType = {
  LIST: 'Mobile.List',
  DETAIL: 'Mobile.Detail',
  EDIT: 'Mobile.Edit',
  PICKER: 'Mobile.Picker',
} as const;

export type ViewType = (typeof ViewType)[keyof typeof ViewType];
