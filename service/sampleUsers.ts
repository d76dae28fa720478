import { encipher, hashed } from './passwords.ts';
import type { User } from './records.ts';

export const demoAccount = { id: '1', username: 'demo', password: 'demo123' };
/** A second user who shares projects with the first, so that two people can work on one document. */
export const colleagueAccount = { id: 'zhoumin', username: 'zhoumin', password: 'demo123' };

// Hashing takes its time, and tests begin with these users again and again.
const password = hashed(encipher('demo123'));

export const sampleUsers = (): User[] => [
  {
    id: demoAccount.id,
    username: demoAccount.username,
    password,
    nickname: '林工',
    avatar: '',
    phoneNumber: '13800000001',
    thirdParties: {},
  },
  {
    id: colleagueAccount.id,
    username: colleagueAccount.username,
    password,
    nickname: '周敏',
    avatar: '',
    phoneNumber: '13800000002',
    thirdParties: {},
  },
];
