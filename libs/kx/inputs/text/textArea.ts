import type { OptionFlags } from '../../widget/options/flags.ts';
import { AutoSize } from './autoSize.ts';
import { InputBase } from './inputBase.ts';
import type { TextAreaOptions } from './options.ts';

/** Several lines of text. */
export class TextArea extends InputBase<TextAreaOptions> {
  static override readonly widgetName: string = 'kxTextArea';
  static override readonly defaults: object = { maxRows: 0, resizeBehavior: 'none', length: { counter: 'none' } };

  #autoSize: AutoSize | undefined;

  override _GetDefaultStyleClass(): string {
    return 'kx-textarea';
  }

  protected override _AfterCreate(): void {
    super._AfterCreate();
    this.#followSize();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#autoSize?.begin();
  }

  protected override _ReleaseResources(): void {
    this.#autoSize?.end();
    super._ReleaseResources();
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (name === 'maxRows' || name === 'resizeBehavior') this.#followSize();
  }

  protected override _FollowText(text: string): void {
    super._FollowText(text);
    this.#autoSize?.update();
  }

  #followSize(): void {
    const { input } = this;
    input.style.resize = this.option('resizeBehavior') ?? 'none';
    this.#autoSize?.end();
    const maxRows = this.option('maxRows');
    this.#autoSize = maxRows && input instanceof HTMLTextAreaElement ? new AutoSize(input, maxRows) : undefined;
    this.#autoSize?.begin();
  }
}
