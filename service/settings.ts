// The local service and the app read the same settings: see .env.
import { loadEnv } from 'vite';

export const settings = loadEnv('', process.cwd(), 'VITE_');
