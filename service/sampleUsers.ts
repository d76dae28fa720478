import { encipher, hashed } from './passwords.ts';
import type { User } from './records.ts';

export const demoAccount = { username: 'demo', password: 'demo123' };
/** A second user who shares projects with the first, so that two people can work on one document. */
export const colleagueAccount = { username: 'zhoumin', password: 'demo123' };

// Hashing takes its time, and tests begin with these users again and again.
const password = hashed(encipher('demo123'));

export const sampleUsers = (): User[] => [
  {
    id: '1',
    username: demoAccount.username,
    password,
    nickname: '林工',
    avatar: '',
    phoneNumber: '13800000001',
    thirdParties: {},
  },
  {
    id: 'zhoumin',
    username: colleagueAccount.username,
    password,
    nickname: '周敏',
    avatar: '',
    phoneNumber: '13800000002',
    thirdParties: {},
  },
];
