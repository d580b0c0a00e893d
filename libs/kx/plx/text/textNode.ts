import type { Displayable } from '../scene/displayable.ts';
import type { HorizontalAlignment, VerticalAlignment } from './alignment.ts';

export type TextValue = string | number | null | undefined;

/** What the texts of a drawing have in common, on one line or on several, with a background or without. */
export interface TextNode extends Displayable {
  getTextString(): string;
  setTextString(text: TextValue): this;
  /** Whether only the start of the text is on show. */
  isTruncated(): boolean;
  /** The whole text, where only its start is on show. */
  getUntruncatedTextString(): string | undefined;
  setUntruncatedTextString(text?: string): void;
  getX(): number;
  setX(x: number): this;
  getY(): number;
  setY(y: number): this;
  /** Texts of several lines have none until they get one. They then look like "left" and "top". */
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
  /** Without id, background and what only belongs to the place where the text stands. */
  copyShape(): TextNode;
  isMultiline(): boolean;
  hasBackground(): boolean;
  /** For texts that can break into lines. `TextUtils.fitText` calls it. */
  __fitText?(maxWidth: number, maxHeight: number, minChars: number): boolean;
}
