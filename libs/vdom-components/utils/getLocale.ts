/** The locale in which the components write dates and times of their own, whatever the language of the page. */
export const getLocale = (): string => 'en';
