/** Loads a part of the client that few customers need; a lost connection gets a second chance. */
export async function fetchPart<Part>(load: () => Promise<Part>): Promise<Part> {
  try {
    return await load()
  } catch {
    await new Promise((resolve) => setTimeout(resolve, 1000))
    return load()
  }
}
