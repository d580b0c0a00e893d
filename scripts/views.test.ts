/*
 * Checks the TypeScript that `writeView` generates from small views, and the way back from a
 * compiler finding to a line of the view. The table compares the whole generated text, so the
 * order of the generated calls matters too. The last test covers line numbers, which the table
 * can't, as its views have a single line.
 */
import { expect, test } from 'vitest';
import { writeView } from './viewCode.ts';
import { locateInView } from './views.ts';

/**
 * Removes the head of the function but not its closing brace, so every expected text ends with an
 * extra "}". Runs of spaces shrink to one, because each piece of code is added with a space after
 * it.
 */
const codeOf = (view: string) => writeView(view, '').replace('export function view() {', '').trim().replace(/ +/g, ' ');

test.each([
  ['<b :title="[[name]]" on-click="[[open]]"></b>', "$show($data.name); $listen('click', $data, $data.open); }"],
  [
    '<b title="[[a.value ? $properties.b : \'c\']]">',
    '$show((($decide($data.a.value), $data.a.value) ? $context.$properties.b : "c")); }',
  ],
  ['<b :hidden="[[!a || !(b === 1)]]">', '$show((!($decide($data.a), $data.a) || !($data.b === 1))); }'],
  ["<b :title=\"[[text('home.' + kind + '_TITLE')]]\">", '$show($data.text(`home.$' + '{$data.kind}_TITLE`)); }'],
  ['<b :id="[[a b]]">', '$show("SyntaxError: Unexpected \\"b\\" in expression \\"a b\\"" satisfies never); }'],
  [
    '<kx-bind-if test="[[a]]"><br :id="[[b]]"></kx-bind-if><i :id="[[c]]"></i>',
    'if ($holds($data.a)) { $show($data.b); } $show($data.c); }',
  ],
  [
    '<kx-bind-for-each data="[[rows]]" as="row"><template><b :id="[[row.data]]"></b></template></kx-bind-for-each><b :id="[[row]]">',
    'for (const $current of $entries($data.rows)) { $use($current); const row = $current; $use(row); $show(row.data); } $show($data.row); }',
  ],
  [
    '<kx-list><template slot="item" data-kx-as="row"><b :id="[[row.data]]"></b></template></kx-list>',
    '$element("kx-list"); { const row = $given; $use(row); $show(row.data); } }',
  ],
  [
    '<kx-list class="a" label-hint="b" size="[[c]]" texts.none="d" on-kx-sort="[[e]]">',
    '$element("kx-list"); $attribute("kx-list", "labelHint", "b"); $attribute("kx-list", "size"); $attribute("kx-list", "texts"); ' +
      '$event("kx-list", "onKxSort"); $show($data.c); $listen(\'kxSort\', $data, $data.e); }',
  ],
])('writes the view %s as TypeScript', (view, code) => {
  expect(codeOf(view)).toBe(code);
});

test('findings of the compiler refer to the line in the view', () => {
  const view = '<!-- a\n\n-->\n<b\n  :id="[[first]]"\n  :title="[[second]]"></b>';
  const line = writeView(view, '')
    .split('\n')
    .findIndex((text) => text.includes('second'));
  expect(locateInView(`.cache/views/app/a/view.ts(${line + 1},7): error`)).toBe('app/a/view.html(6,1): error');
});
