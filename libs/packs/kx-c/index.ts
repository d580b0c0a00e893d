/**
 * Exports nothing. The empty export only makes the file a module.
 */
export {};
