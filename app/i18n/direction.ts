/**
 * Returns the reading direction of a language. Arabic is the server's only language that is written from right to left.
 */
export const directionOf = (locale: string): 'ltr' | 'rtl' => (locale.split('-', 1)[0] === 'ar' ? 'rtl' : 'ltr');
