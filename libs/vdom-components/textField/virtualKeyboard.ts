/** Type of the on-screen keyboard. */
export type VirtualKeyboard = 'number' | 'auto' | 'email' | 'search' | 'tel' | 'text' | 'url';

/** Values of the `inputmode` attribute. */
export const inputModes = {
  auto: undefined,
  number: 'decimal',
  email: 'email',
  search: 'search',
  tel: 'tel',
  text: 'text',
  url: 'url',
} as const satisfies Record<VirtualKeyboard, string | undefined>;
