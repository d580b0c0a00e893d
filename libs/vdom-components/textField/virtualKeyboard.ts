/** What a phone's keyboard is to offer. */
export type VirtualKeyboard = 'number' | 'auto' | 'email' | 'search' | 'tel' | 'text' | 'url';

/** As the attribute `inputmode` says it. */
export const inputModes = {
  auto: undefined,
  number: 'decimal',
  email: 'email',
  search: 'search',
  tel: 'tel',
  text: 'text',
  url: 'url',
} as const satisfies Record<VirtualKeyboard, string | undefined>;
