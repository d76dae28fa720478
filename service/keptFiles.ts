// Whole files that the service keeps by name: what people uploaded, and what was made of it.
export type Files = {
  read(name: string): Uint8Array | undefined;
  /** Wait for it before anything names the file: then it is there for good, whatever happens. */
  write(name: string, content: Uint8Array): Promise<void>;
  remove(name: string): void;
};

export function filesInMemory(): Files {
  const files = new Map<string, Uint8Array>();
  return {
    read: name => files.get(name),
    write: async (name, content) => void files.set(name, content),
    remove: name => void files.delete(name),
  };
}

/** What is kept of an imported document: the file as it came in, what was read from it, and its picture. */
export const filesOf = (imported: string) => ({
  upload: `${imported}.upload`,
  model: `${imported}.model`,
  picture: `${imported}.png`,
});
