// A separate module, so that the scripts can load without the other packaged content.
export { standardScripts, variantScripts } from 'definition';
