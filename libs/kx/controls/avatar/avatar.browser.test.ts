/*
 * Renders an avatar for four sets of attributes and checks its classes, parts, text and width. The
 * rows fix the precedence: an icon wins over a picture, a picture wins over initials, and the
 * placeholder appears without any of them.
 */
import 'kxs/kxavatar';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';

const page = useTestPage();

it.each([
  ['src="/a.png" initials="NB"', 'kx-avatar-square kx-avatar-image', ['kx-avatar-background-image'], ''],
  ['src="/a.png" icon-class="star"', 'kx-avatar-square kx-avatar-no-image', ['kx-avatar-icon star'], ''],
  ['initials="NB" shape="circle"', 'kx-avatar-circle kx-avatar-no-image kx-avatar-has-initials', [], 'NB'],
  ['', 'kx-avatar-square kx-avatar-no-image', ['kx-avatar-placeholder-icon'], ''],
])('kx-avatar, with the attributes %j, renders the classes %s', async (attributes, classes, parts, text) => {
  await page.show(`<kx-avatar size="lg" background="red" ${attributes}></kx-avatar>`);
  const drawn = page.find('kx-avatar > div');
  expect([drawn.className, drawn.innerText]).toEqual([`kx-avatar kx-avatar-bg-red kx-avatar-lg ${classes}`, text]);
  for (const part of parts) expect(drawn.getElementsByClassName(part)).toHaveLength(1);
  // Only the row that shows the picture ends with this class, which `Number` turns into 1. The
  // picture's URL is the only inline style.
  expect(drawn.querySelectorAll('[style]')).toHaveLength(Number(classes.endsWith('kx-avatar-image')));
  expect(drawn.offsetWidth).toBe(56);
});
