import type { Context } from '../scene/context.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { JsonUtils, type NoClonePaths } from '../util/jsonUtils.ts';
import type { BaseOptions } from './contract.ts';

const FAMILY = "font-family: 'Helvetica Neue', Helvetica, Arial, sans-serif;";
const BOLD = 'font-weight: bold;';

/** Default options of a component. */
export class BaseComponentDefaults<Options extends BaseOptions = BaseOptions> {
  // Style texts for the tables of defaults.
  static readonly FONT_SIZE_11 = 'font-size: 11px;';
  static readonly FONT_SIZE_12 = 'font-size: 12px;';
  static readonly FONT_SIZE_13 = 'font-size: 13px;';
  static readonly FONT_SIZE_14 = 'font-size: 14px;';
  static readonly FONT_WEIGHT_BOLD = BOLD;
  static readonly FONT_FAMILY_MIREL = FAMILY;
  static readonly FONT_FAMILY_MIREL_11 = `${FAMILY}font-size: 11px;`;
  static readonly FONT_FAMILY_MIREL_12 = `${FAMILY}font-size: 12px;`;
  static readonly FONT_FAMILY_MIREL_13 = `${FAMILY}font-size: 13px;`;
  static readonly FONT_FAMILY_MIREL_14 = `${FAMILY}font-size: 14px;`;
  static readonly FONT_FAMILY_MIREL_BOLD = `${FAMILY}${BOLD}`;
  static readonly FONT_FAMILY_MIREL_BOLD_11 = `${FAMILY}${BOLD}font-size: 11px;`;
  static readonly FONT_FAMILY_MIREL_BOLD_12 = `${FAMILY}${BOLD}font-size: 12px;`;
  static readonly FONT_FAMILY_MIREL_BOLD_13 = `${FAMILY}${BOLD}font-size: 13px;`;
  static readonly FONT_FAMILY_MIREL_BOLD_14 = `${FAMILY}${BOLD}font-size: 14px;`;

  readonly #defaults: Options;
  readonly #context: Pick<Context, 'dataProviderProps'> | undefined;

  constructor(
    defaultsBySkin: { readonly [CSSStyle.SKIN_MIREL]: Options },
    context?: Pick<Context, 'dataProviderProps'>,
  ) {
    this.#defaults = defaultsBySkin[CSSStyle.SKIN_MIREL];
    this.#context = context;
  }

  /** Returns a copy that the caller may change. */
  getDefaults(): Options {
    return JsonUtils.clone(this.#defaults);
  }

  /**
   * Returns the options for a render: the given ones merged with the defaults. Doesn't change either of them, and never
   * copies data.
   */
  calcOptions(options?: Options): Options {
    const data = Object.fromEntries((this.#context?.dataProviderProps ?? []).map((name) => [name, true as const]));
    const merged = JsonUtils.merge(options, this.#defaults, { ...this.getNoCloneObject(), ...data });
    if (CSSStyle.getTimeMilliseconds(this.getAnimationDuration(merged)) === 0) {
      Object.assign(merged, { animationOnDataChange: 'none', animationOnDisplay: 'none' });
    }
    return merged;
  }

  /** Options that are passed on without being copied, such as converters and renderers. */
  getNoCloneObject(): NoClonePaths {
    return {};
  }

  /** In milliseconds, or as a CSS time. */
  getAnimationDuration(options: Options): string | number | undefined {
    return options.styleDefaults?.animationDuration ?? options.animationDuration;
  }
}
