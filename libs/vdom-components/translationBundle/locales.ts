const languages =
  'ar bg bs cs da de el en es et fi fr he hr hu is it ja ko lt lv ms nl no pl pt ro ru sk sl sr sv th tr uk vi';
const variants = 'bs-Cyrl en-AU en-CA en-GB en-IE en-IN fr-CA nb pt-PT sr-Latn zh-Hans zh-Hant';
/** English, mirrored: shows where a text doesn't come from a bundle, and how a layout takes the other direction. */
const pseudo = 'ar-XB';

/** The locales for which there are texts of this library. */
export const bundleLocales: ReadonlySet<string> = new Set(`${languages} ${variants} ${pseudo}`.split(' '));
