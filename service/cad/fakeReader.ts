// For tests of what becomes of an import when the process fails that reads it.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';

/** A shell's program that stands in for the reader until the test has ended. Without one, no reader starts. */
export function fakeReader(program: string): void {
  const { execPath } = process;
  const folder = mkdtempSync(join(tmpdir(), 'reader-'));
  onTestFinished(() => {
    process.execPath = execPath;
    rmSync(folder, { recursive: true });
  });
  process.execPath = join(folder, 'node');
  if (program) writeFileSync(process.execPath, `#!/bin/sh\nsleep 0.5\n${program}`, { mode: 0o700 });
}
