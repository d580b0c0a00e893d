import { expect, it } from 'vitest';

type Texts = Readonly<Record<string, Readonly<Record<string, string>>>>;

// Of two texts for one key, the one whose topic came last would show on all screens.
it('each text stands in one topic', () => {
  const topics = import.meta.glob<Readonly<{ say?: { readonly texts?: Texts } }>>(['./*.ts', '!./*.test.ts'], {
    eager: true,
  });
  const keys = Object.values(topics)
    .flatMap(({ say }) => Object.entries(say?.texts ?? {}))
    .flatMap(([group, texts]) => Object.keys(texts).map((name) => `${group}.${name}`));
  expect(keys.length).toBeGreaterThan(500);
  expect(keys.filter((key, index) => keys.indexOf(key) !== index)).toEqual([]);
});
