import type { Displayable } from '../scene/displayable.ts';
import type { HorizontalAlignment, VerticalAlignment } from './alignment.ts';

export type TextValue = string | number | null | undefined;

/** Common members of all texts in a drawing: with one or more lines, with or without a background. */
export interface TextNode extends Displayable {
  getTextString(): string;
  setTextString(text: TextValue): this;
  /** Whether only the start of the text is shown. */
  isTruncated(): boolean;
  /** Returns the whole text if only its start is shown, otherwise undefined. */
  getUntruncatedTextString(): string | undefined;
  setUntruncatedTextString(text?: string): void;
  getX(): number;
  setX(x: number): this;
  getY(): number;
  setY(y: number): this;
  /** Undefined for multiline texts without an alignment. They are drawn like "left" and "top". */
  getHorizAlignment(): HorizontalAlignment | undefined;
  setHorizAlignment(alignment: HorizontalAlignment): void;
  getVertAlignment(): VerticalAlignment | undefined;
  setVertAlignment(alignment: VerticalAlignment): void;
  alignLeft(): void;
  alignCenter(): void;
  alignRight(): void;
  alignTop(): void;
  alignMiddle(): void;
  alignCentral(): void;
  alignBottom(): void;
  /** Returns a copy with the same text, position and style, without id and background. */
  copyShape(): TextNode;
  isMultiline(): boolean;
  hasBackground(): boolean;
  /** Only for texts that can break into lines. Called by `TextUtils.fitText`. */
  __fitText?(maxWidth: number, maxHeight: number, minChars: number): boolean;
}
