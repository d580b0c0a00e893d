/** How a page in this language is written. Of those that the server knows, Arabic alone begins on the right. */
export const directionOf = (locale: string): 'ltr' | 'rtl' => (locale.split('-', 1)[0] === 'ar' ? 'rtl' : 'ltr');
