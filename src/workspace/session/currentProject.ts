/** The project whose documents are open. It is set when its row is pressed, just before they open. */
export let projectId = '';

export function setProjectId(id: string): void {
  projectId = id;
}
