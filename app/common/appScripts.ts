// A module of their own, so that the scripts load without the rest of what is packaged.
export { standardScripts, variantScripts } from 'definition';
