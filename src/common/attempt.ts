/** Does what a press asks for. A request that is lost on the way leaves the screen as it was. */
export async function attempt(action: () => unknown): Promise<void> {
  try {
    await action();
  } catch (error) {
    console.error(error);
  }
}
