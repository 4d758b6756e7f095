/** `rock.glb` has its plain variant in `rock_low.glb`. */
export const lowPath = (path: string): string => path.replace(/(\.\w+)$/, "_low$1");
