import { type Seed, sampleSeed } from 'crm-server';

const [niamh] = sampleSeed.users;
const kim = { name: 'kim.lee', password: 'wire-on-perch', settings: { ...niamh?.settings, UserName: 'kim.lee' } };

/** The sample company, with a colleague of its user. */
export const seedWithKim: Seed = { ...sampleSeed, users: [...sampleSeed.users, { ...niamh, ...kim }] };

/** What `signIn` needs for that colleague. */
export const asKim = {
  userName: kim.name,
  authHeaders: { Authorization: `Basic ${btoa(`${kim.name}:${kim.password}`)}` },
};
