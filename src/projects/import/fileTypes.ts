export const importFileTypes = [
  ...['igs', 'iges', 'stp', 'step', 'catproduct', 'catpart', 'x_t', 'x_b', 'sldasm', 'sldprt', 'asm'],
  ...['prt', 'stl', 'obj', '3dm', 'rvt', 'rfa', 'ifc', 'dwg', 'pdf', 'zip'],
];

export const maxImportFileSize = 20 * 1024 * 1024;

/**
 * Whether one of the types stands anywhere after the first dot of the name. The service still checks the file itself.
 */
export function checkFormat(name: string, types: readonly string[]): boolean {
  const ending = name.slice(name.indexOf('.') + 1).toLowerCase();
  return types.some(type => ending.includes(type));
}

/** Some part and assembly files end in the number of their version: "bracket.prt.3". */
export function getFileType(name: string): string {
  const versioned = /.\.(prt)\.\d+/.exec(name) ?? /.\.(asm)\.\d+/.exec(name);
  return versioned?.[1] ?? name.slice(name.lastIndexOf('.') + 1);
}

type Kind = {
  /** The name of this kind in the upload paths. */
  name: 'Pdf' | 'Drawing' | 'Model';
  /** The form fields that only this kind has. */
  fields: (fileName: string) => Record<string, string | boolean>;
};

const kinds = new Map<string, Kind>([
  ['pdf', { name: 'Pdf', fields: docName => ({ docName }) }],
  ['dwg', { name: 'Drawing', fields: docName => ({ isOpenQuickly: false, docName }) }],
]);
const model: Kind = { name: 'Model', fields: () => ({ isMerge: false }) };

export function getKind(name: string): Kind {
  return kinds.get(getFileType(name).toLowerCase()) ?? model;
}
