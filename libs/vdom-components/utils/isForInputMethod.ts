/**
 * Whether a key belongs to an input method, which composes characters from several keys. Such keys must not end an edit,
 * choose an option or close anything. Safari reports the key that ends a composition only afterwards, with the code 229.
 */
export const isForInputMethod = ({ isComposing, keyCode }: KeyboardEvent): boolean => isComposing || keyCode === 229;
