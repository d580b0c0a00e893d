/** Locale in which the components format dates and times, whatever the language of the page. */
export const getLocale = (): string => 'en';
