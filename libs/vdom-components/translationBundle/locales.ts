const languages =
  'ar bg bs cs da de el en es et fi fr he hr hu is it ja ko lt lv ms nl no pl pt ro ru sk sl sr sv th tr uk vi';
const variants = 'bs-Cyrl en-AU en-CA en-GB en-IE en-IN fr-CA nb pt-PT sr-Latn zh-Hans zh-Hant';
/**
 * Mirrored English, for tests. Reveals texts that don't come from a bundle, and problems of the layout from right to
 * left.
 */
const pseudo = 'ar-XB';

/** Locales for which this library has texts. */
export const bundleLocales: ReadonlySet<string> = new Set(`${languages} ${variants} ${pseudo}`.split(' '));
