/**
 * Maps the name of a look to the class of the card's container and a function that gives the
 * classes of each line. `findTheme` falls back to the picker's look for undefined and for names
 * that aren't in the map.
 */
export type LineName = 'primary' | 'secondary' | 'tertiary' | 'quaternary' | `footer${1 | 2 | 3}`;

interface Theme {
  readonly container: string;
  classesOf(line: LineName): string;
}

const inSearch = (line: LineName) => (line === 'quaternary' ? '' : `ask-corvane-search-${line}-item kx-vkm-truncate`);

const picker: Theme = {
  container: 'selector-card-section',
  classesOf: (line) => `selector-card-${line}-item kx-vkm-${line.startsWith('footer') ? '' : 'multi-'}truncate`,
};

const themes: ReadonlyMap<string | undefined, Theme> = new Map([
  ['askCorvane', { container: 'selector-card-section-ask-corvane', classesOf: inSearch }],
  [
    'aroundMe',
    {
      container: 'selector-card-section-around-me',
      // Without the check, the quaternary line, which has no classes in a search, would get the
      // color class.
      classesOf: (line: LineName) => inSearch(line) && `${inSearch(line)} around-me-${line}-item-color`,
    },
  ],
]);

export const findTheme = (name: string | undefined): Theme => themes.get(name) ?? picker;
