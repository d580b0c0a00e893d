import type { ViewModelContext } from 'kxs/kxcomposite';
import { computed } from 'kxs/kxobservable';
import type { TextKey } from '../../../i18n/textKey.ts';
import { translate } from '../../../i18n/translate.ts';
import { raise } from '../shared/elementEvents.ts';
import type { ListStateProperties } from './index.ts';

export type PanelText = TextKey;

const restTexts: Readonly<Record<string, TextKey | undefined>> = {
  failed: 'list.REST_FAILED',
  unknown: 'list.REST_OFFLINE',
};

export class ListStateViewModel {
  readonly showsSkeletons = computed(
    () => this.context.properties.loading || this.context.properties.rest === 'waiting',
  );
  readonly restText = computed(() => restTexts[this.context.properties.rest ?? '']);
  readonly panels = computed(() => {
    const { missing } = this.context.properties;
    return missing ? [missing] : [];
  });
  readonly translate = translate;

  constructor(private readonly context: ViewModelContext<ListStateProperties>) {}

  readonly tryAgain = (): void => raise(this.context.element, 'tryAgain', null);
}
