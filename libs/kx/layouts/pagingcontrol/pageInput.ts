/*
 * Pairs a number field with a text for the highest page, and converts between the page numbers
 * that users see, from 1, and the page indexes of the paging data, from 0. Entries go out through
 * the turn callback, and show writes the current page back.
 */
import '../../inputs/text/inputText.ts';
import { IntlNumberConverter } from '../../locale/numbers/intlNumberConverter.ts';
import { NumberRangeValidator } from '../../locale/validation/numberRangeValidator.ts';
import type { PageFacts } from './pagedData.ts';
import type { Translate } from './pagingControlOptions.ts';

/** Input for a page number. */
export class PageInput {
  readonly section = document.createElement('div');
  readonly input = document.createElement('kx-input-text');
  readonly maximum = document.createElement('span');
  #limit: number | null | undefined;

  constructor(
    private readonly translate: Translate,
    turn: (page: number) => void,
  ) {
    const { section, input, maximum } = this;
    section.className = 'kx-pagingcontrol-nav-input-section';
    maximum.className = 'kx-pagingcontrol-nav-input-max kx-label-inline';
    // Without this, the input would wait for bindings that never come, and the page would stay busy.
    input.dataset.kxBindingProvider = 'none';
    Object.assign(input, {
      converter: new IntlNumberConverter(),
      // The maximum is beside the field.
      displayOptions: { validatorHint: 'none' },
      labelHint: translate('labelNavInputPage'),
      virtualKeyboard: 'number',
    });
    input.addEventListener('valueChanged', (event) => {
      // Values that show writes must not turn the page, so changes with another source than
      // 'internal' are ignored.
      if (!(event instanceof CustomEvent) || event.detail.updatedFrom !== 'internal') return;
      const page = Number(event.detail.value);
      // An emptied field gives Number(null), which is 0, and is ignored. Entering 3 turns to index
      // 2.
      if (page >= 1) turn(page - 1);
    });
    // Otherwise Enter would submit the surrounding form.
    input.addEventListener('keydown', (event) => event.key === 'Enter' && event.preventDefault());
    section.append(input, maximum);
  }

  show({ page, pageCount, confidence }: PageFacts): void {
    const { input } = this;
    // Without an exact total there is no upper limit. Empty data get the limit 1, which makes the
    // field read-only below.
    const limit = confidence === 'actual' ? Math.max(pageCount, 1) : null;
    const hasMaximum = limit !== null && pageCount > 0;
    this.maximum.textContent = hasMaximum ? this.translate('labelNavInputPageMax', { pageMax: limit }) : '';
    // The field starts as undefined, which differs from null, so the first call sets a validator
    // even without a limit.
    if (limit !== this.#limit) {
      this.#limit = limit;
      input.validators = [new NumberRangeValidator({ min: 1, max: limit })];
    }
    input.readonly = limit === 1;
    // Leaves a rejected entry in place, so that the user can correct it. Page -1, when no page is
    // shown, appears as 1.
    if (input.valid !== 'invalidShown') input.value = Math.max(page, 0) + 1;
  }
}
