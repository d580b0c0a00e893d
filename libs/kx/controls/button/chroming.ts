/**
 * Translates the name of a button's look into CSS classes. The `looks` table is the only source:
 * the `Chroming` type, the list of names and the check of unknown strings derive from its keys, so
 * a new entry extends them together.
 */
interface Look {
  readonly classes: string;
  /** Classes of the theme's buttons, whose styles apply here too. */
  readonly theme: string;
}

const secondLook: Look = { classes: 'kx-button-full-chrome', theme: 'vkm-button vkm-button-second' };
const plainLook: Look = { classes: 'kx-button-half-chrome', theme: 'vkm-button' };

const looks = {
  callToAction: { classes: 'kx-button-cta-chrome', theme: 'vkm-button' },
  danger: { classes: 'kx-button-danger-chrome kx-button-full-chrome', theme: 'vkm-button' },
  solid: secondLook,
  full: secondLook,
  outlined: { classes: 'kx-button-outlined-chrome', theme: 'vkm-button vkm-button-outline' },
  borderless: plainLook,
  half: plainLook,
} as const satisfies Readonly<Record<string, Look>>;

/** How prominent a button is. */
export type Chroming = keyof typeof looks;

/**
 * The filter drops nothing. It narrows the keys from `string` to `Chroming`.
 */
export const chromings = Object.keys(looks).filter(isChroming);

export function isChroming(value: string | undefined): value is Chroming {
  return value !== undefined && Object.hasOwn(looks, value);
}

/** Returns the CSS classes of a button. */
export function classesOf(chroming: Chroming, showsOnlyIcons: boolean): string {
  const look = looks[chroming];
  // Compares the object itself, so `borderless` and `half` both match. With only icons they get
  // `vkm-icon-button` instead of `vkm-button`, while other looks keep their theme classes.
  const theme = look === plainLook && showsOnlyIcons ? 'vkm-icon-button' : look.theme;
  return `kx-button ${look.classes} ${theme}${showsOnlyIcons ? ' kx-button-icon-only' : ''}`;
}
