// Builds the app with the player's eyes and starts the browsers, before all plays.
import type { TestProject } from 'vitest/node';
import { startBrowsers } from '../../e2e/browser.ts';
