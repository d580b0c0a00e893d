/*
 * Turns colors into text and text into colors for form controls. Reading hands the trimmed text to
 * `Color`, whose exception becomes a `ConverterError` with translated texts. Writing picks between
 * the hexadecimal notation built here and the text of `Color` itself.
 */
import { Translations } from '../../kernel/l10n/translations.ts';
import { Converter } from '../converter/converter.ts';
import { ConverterError } from '../errors.ts';
import { Color } from './color.ts';

export interface ColorConverterOptions {
  /** "hex" writes "#rrggbb", with two more digits for translucent colors. "rgb" writes "rgba(r, g, b, a)". */
  readonly format?: 'hex' | 'rgb';
}

function hexadecimal(color: Color): string {
  const channels = [color.getRed(), color.getGreen(), color.getBlue()];
  // An alpha of 0.5 gives 127.5, which is rounded to 128 and written as "80". Opaque colors keep
  // six digits.
  if (color.getAlpha() < 1) channels.push(Math.round(color.getAlpha() * 255));
  return `#${channels.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
}

/** Reads colors in any CSS notation. */
export class ColorConverter extends Converter<Color, ColorConverterOptions> {
  override format(color: Color): string {
    return this.getOptions().format === 'hex' ? hexadecimal(color) : color.toString();
  }

  override parse(text: string): Color | null {
    const color = text.trim();
    // Blank text means that there is no value, so it isn't reported as invalid syntax.
    if (color === '') return null;
    try {
      return new Color(color);
    } catch {
      const textOf = (part: string) => Translations.getTranslatedString(`kx-converter.color.invalidSyntax.${part}`);
      throw new ConverterError(textOf('summary'), textOf('detail'));
    }
  }
}
