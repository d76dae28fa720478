// The order in which test files start: the last to end should be a short one.
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** Vitest knows from the run before how long each file takes. In a fresh clone it goes by their size, so these are named. */
const longest = ['import', 'signIn', 'sketch', 'profiles', 'editing', 'section', 'drawing', 'trees', 'phone'];

export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const place = ({ moduleId }: TestSpecification) => {
      const found = longest.findIndex(name => moduleId.endsWith(`e2e/${name}.test.ts`));
      return found < 0 ? longest.length : found;
    };
    return (await super.sort(files)).sort((a, b) => place(a) - place(b));
  }
}
