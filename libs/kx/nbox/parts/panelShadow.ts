import { Shadow } from '../../plx/scene/shadow.ts';

/** Reads the uppermost shadow of a computed `box-shadow`. Undefined for "none". */
export function toShadow(boxShadow: string | undefined): Shadow | undefined {
  const [, color, dx, dy, blur] = /^(.+?) (-?[\d.]+)px (-?[\d.]+)px ([\d.]+)px/.exec(boxShadow ?? '') ?? [];
  // Browsers blur by half of what style sheets say.
  return color === undefined ? undefined : new Shadow(Number(dx), Number(dy), Number(blur) / 2, color);
}
