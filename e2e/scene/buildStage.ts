import { build } from 'vite';

/** The script of a page here, in one file with all that it uses of the app. */
export async function buildStage(name: string): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      lib: { entry: `e2e/scene/${name}.ts`, formats: ['es'] },
      // The page gets one file, also of what the app loads later.
      rolldownOptions: { output: { codeSplitting: false } },
    },
  });
  const [output] = [built].flat();
  return output && 'output' in output ? output.output[0].code : '';
}
