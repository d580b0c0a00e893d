import { type Seed, sampleSeed } from 'crm-server';

const [niamh] = sampleSeed.users;
const kim = { name: 'kim.lee', password: 'wire-on-perch', settings: { ...niamh?.settings, UserName: 'kim.lee' } };

/** The sample company with a second user. */
export const seedWithKim: Seed = { ...sampleSeed, users: [...sampleSeed.users, { ...niamh, ...kim }] };

/** Options of `signIn` for the second user. */
export const asKim = {
  userName: kim.name,
  authHeaders: { Authorization: `Basic ${btoa(`${kim.name}:${kim.password}`)}` },
};
