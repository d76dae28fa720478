/** The endings of the files that the service reads. Those come first that tell most of a part. */
const formats = ['stp', 'step', 'igs', 'iges', 'stl', 'obj'] as const;
export type Format = (typeof formats)[number];

const endsIn = (name: string, format: string) => name.toLowerCase().endsWith(`.${format}`);

export const formatOf = (name: string): Format | undefined => formats.find(format => endsIn(name, format));
export const isStep = (name: string): boolean => endsIn(name, 'stp') || endsIn(name, 'step');
export const isArchive = (name: string): boolean => endsIn(name, 'zip');
export const isPdf = (name: string): boolean => endsIn(name, 'pdf');

/** Models that only other programs read. Some end in the number of their version. */
export const isForeign = (name: string): boolean =>
  isForeignAssembly(name) || /\.(sldprt|prt|catpart|x_t|x_b|3dm|rvt|rfa|ifc)(\.\d+)?$/i.test(name);
export const isForeignAssembly = (name: string): boolean => /\.(sldasm|asm|catproduct)(\.\d+)?$/i.test(name);

/**
 * Materials are read with the model that uses them. What macOS packs beside each file begins with "._", and what Windows keeps
 * beside an open one with "~$".
 */
export const isUseful = (name: string): boolean =>
  !/^(\._|~\$)/.test(name) &&
  (formatOf(name) !== undefined || isForeign(name) || isArchive(name) || endsIn(name, 'mtl'));

/** The best copy comes first where a part is there in several formats. */
export const bestFirst = (names: readonly string[]): string[] =>
  formats.flatMap(format => names.filter(name => endsIn(name, format)));
