import { build, type Plugin } from 'vite';

/**
 * `import script from './chartPage.ts?page'` returns the module, bundled with everything it imports, as the text of
 * one script for a web view.
 */
export function pageScripts(): Plugin {
  return {
    name: 'page-scripts',
    enforce: 'pre',
    async resolveId(source, importer) {
      if (!source.endsWith('?page')) return null;
      const found = await this.resolve(source.slice(0, -'?page'.length), importer, { skipSelf: true });
      return found && `\0page:${found.id}.js`;
    },
    async load(id) {
      if (!id.startsWith('\0page:')) return null;
      const entry = id.slice('\0page:'.length, -'.js'.length);
      const result = await build({
        configFile: false,
        logLevel: 'error',
        build: {
          write: false,
          minify: true,
          target: 'es2022',
          lib: { entry, formats: ['iife'], name: 'page' },
        },
      });
      const output = [result].flat()[0];
      if (!output || !('output' in output)) throw new Error(`${entry} produced no script`);
      for (const chunk of output.output) {
        if (chunk.type !== 'chunk') continue;
        for (const file of chunk.moduleIds) if (!file.startsWith('\0')) this.addWatchFile(file);
      }
      // A closing tag inside the script would end the element that contains it.
      const script = output.output[0].code.replaceAll('</script', '<\\/script');
      return `export default ${JSON.stringify(script)};`;
    },
  };
}
